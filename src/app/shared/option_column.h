#pragma once

#include <QEvent>
#include <QScrollArea>
#include <QStyle>

// Groups of options below one another, which scroll when the window is low.
class OptionColumn : public QScrollArea {
 public:
  explicit OptionColumn(QWidget* parent) : QScrollArea(parent) {
    setFrameShape(NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setWidgetResizable(true);
  }

  // The scroll bar finds room beside the options.
  QSize minimumSizeHint() const override {
    return {widget()->sizeHint().width() + style()->pixelMetric(QStyle::PM_ScrollBarExtent), 0};
  }

 protected:
  bool eventFilter(QObject* options, QEvent* event) override {
    if (event->type() == QEvent::LayoutRequest) updateGeometry();
    return QScrollArea::eventFilter(options, event);
  }
};
