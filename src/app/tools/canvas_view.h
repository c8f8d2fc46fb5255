#pragma once

#include <QAbstractScrollArea>
#include <QImage>
#include <QThreadPool>
#include <map>
#include <string>
#include <tuple>
#include <vector>

#include "app/tools/long_picture.h"

// Shows a canvas as it will be saved. The mouse drags it. Pictures are read in the background, and
// only those near what is seen.
class CanvasView : public QAbstractScrollArea {
  Q_OBJECT

 public:
  explicit CanvasView(QWidget* parent = nullptr);
  void Show(QSize canvas, std::vector<Piece> pieces);
  void ReadAgain();  // the files may have changed

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void scrollContentsBy(int x, int y) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  using Key = std::tuple<std::string, int, int>;  // file, width, height
  struct Picture {
    bool read = false;
    QImage image = {};  // null when there is none in the file
  };

  QPoint Corner() const;  // of the canvas, in the view
  void SetRange();
  void DrawPiece(QPainter& painter, size_t i) const;
  void ReadMore();
  void Read(const Key& key);
  void TakePicture(const Key& key, const QImage& image);

  QSize canvas_;
  std::vector<Piece> pieces_;
  std::vector<QRect> places_;
  std::map<Key, Picture> pictures_;
  QPoint grip_;
  int reading_ = 0;
  QThreadPool readers_;
};
