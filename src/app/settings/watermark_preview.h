#pragma once

#include <QImage>
#include <QWidget>
#include <optional>

#include "core/pictures.h"

// Shows both watermarks on a picture as large as most main pictures are, and lets the mouse move
// them.
class WatermarkPreview : public QWidget {
  Q_OBJECT

 public:
  explicit WatermarkPreview(QWidget* parent = nullptr);
  void Show(const Watermark& watermark);
  bool StampIsMissing() const { return marks_->StampIsMissing(); }

 signals:
  // The offsets count from the left and the top.
  void TextMoved(QPoint offsets);
  void StampMoved(QPoint offsets);

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent* event) override;

 private:
  enum class Mark { kNone, kText, kStamp };

  QRect PlaceOf(Mark mark) const;
  Mark MarkAt(QPoint point) const;
  QPoint OnPicture(QPointF on_screen) const;

  const QImage sample_;
  Watermark watermark_;
  QImage stamp_;
  PictureWish wish_;
  std::optional<PictureFinisher> marks_;
  Mark pointed_ = Mark::kNone;
  std::optional<QPoint> grip_;  // where on the mark the mouse holds it
};
