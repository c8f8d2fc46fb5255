#include "app/shared/icon.h"

#include <QGuiApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QSvgRenderer>

#include "app/shared/built_in.h"

namespace {

class LineDrawing : public QIconEngine {
 public:
  explicit LineDrawing(const QString& name) : drawing_(BuiltIn("icons/" + name + ".svg")) {}

  void paint(QPainter* painter, const QRect& place, QIcon::Mode mode, QIcon::State) override {
    const auto group = mode == QIcon::Disabled ? QPalette::Disabled : QPalette::Active;
    const auto color = QGuiApplication::palette().color(group, QPalette::ButtonText);
    auto drawing = drawing_;
    drawing.replace("currentColor", color.name().toUtf8());
    painter->setOpacity(color.alphaF());
    QSvgRenderer(drawing).render(painter, place);
  }

  QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
    QPixmap pixmap(size);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    paint(&painter, QRect({}, size), mode, state);
    return pixmap;
  }

  QIconEngine* clone() const override { return new LineDrawing(*this); }

 private:
  QByteArray drawing_;
};

}  // namespace

QIcon Icon(const QString& name) { return QIcon(new LineDrawing(name)); }
