#include "app/tools/canvas_view.h"

#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <set>

#include "app/shared/text.h"
#include "core/pictures.h"

CanvasView::CanvasView(QWidget* parent) : QAbstractScrollArea(parent) {
  constexpr int kStep = 40;
  horizontalScrollBar()->setSingleStep(kStep);
  verticalScrollBar()->setSingleStep(kStep);
  viewport()->setBackgroundRole(QPalette::Mid);  // so that a white canvas stands out
  viewport()->setCursor(Qt::OpenHandCursor);
}

void CanvasView::Show(QSize canvas, std::vector<Piece> pieces) {
  canvas_ = canvas;
  pieces_ = std::move(pieces);
  places_ = Places(pieces_);
  SetRange();
  ReadMore();
  viewport()->update();
}

void CanvasView::ReadAgain() {
  std::erase_if(pictures_, [](const auto& picture) { return picture.second.read; });
  ReadMore();
}

// A narrow canvas stands in the middle.
QPoint CanvasView::Corner() const {
  const int room = viewport()->width() - canvas_.width();
  return {room > 0 ? room / 2 : -horizontalScrollBar()->value(), -verticalScrollBar()->value()};
}

void CanvasView::SetRange() {
  const auto view = viewport()->size();
  horizontalScrollBar()->setPageStep(view.width());
  horizontalScrollBar()->setRange(0, canvas_.width() - view.width());
  verticalScrollBar()->setPageStep(view.height());
  verticalScrollBar()->setRange(0, canvas_.height() - view.height());
}

void CanvasView::paintEvent(QPaintEvent*) {
  QPainter painter(viewport());
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  painter.translate(Corner());
  painter.setClipRect(QRect({}, canvas_));
  painter.fillRect(QRect({}, canvas_), Qt::white);
  const auto seen = viewport()->rect().translated(-Corner());
  for (size_t i = 0; i < pieces_.size(); ++i)
    if (places_[i].intersects(seen)) DrawPiece(painter, i);
}

void CanvasView::DrawPiece(QPainter& painter, size_t i) const {
  const auto& [file, width, height, left, top] = pieces_[i];
  const auto& place = places_[i];
  const auto picture = pictures_.find({file, width, height});
  if (picture != pictures_.end() && !picture->second.image.isNull())
    return painter.drawImage(place, picture->second.image);
  painter.fillRect(place, QColor(0xE8E8E8));
  if (picture == pictures_.end() || !picture->second.read) return;
  painter.setPen(Qt::black);
  painter.drawText(place, Qt::AlignCenter | Qt::TextWrapAnywhere, "无法读取：" + Text(file));
}

void CanvasView::ReadMore() {
  const auto near = viewport()->rect().translated(-Corner()).adjusted(0, -height(), 0, height());
  std::set<Key> wanted;
  for (size_t i = 0; i < pieces_.size(); ++i)
    if (places_[i].intersects(near))
      wanted.insert({pieces_[i].file, pieces_[i].width, pieces_[i].height});
  std::erase_if(pictures_, [&](const auto& picture) { return !wanted.contains(picture.first); });
  for (const auto& key : wanted) {
    if (reading_ == readers_.maxThreadCount()) break;  // the next to end comes back here
    if (!pictures_.contains(key)) Read(key);
  }
}

void CanvasView::Read(const Key& key) {
  pictures_[key] = {};
  ++reading_;
  readers_.start([this, key] {
    const auto& [file, width, height] = key;
    const auto image = ReadPicture(file, {width, height});
    QMetaObject::invokeMethod(this, [this, key, image] { TakePicture(key, image); });
  });
}

void CanvasView::TakePicture(const Key& key, const QImage& image) {
  --reading_;
  if (const auto picture = pictures_.find(key); picture != pictures_.end())
    picture->second = {true, image};
  viewport()->update();
  ReadMore();
}

void CanvasView::resizeEvent(QResizeEvent*) {
  SetRange();
  ReadMore();
}

void CanvasView::scrollContentsBy(int, int) {
  ReadMore();
  viewport()->update();
}

void CanvasView::mousePressEvent(QMouseEvent* event) {
  grip_ = event->pos();
  if (event->button() != Qt::RightButton) return;
  horizontalScrollBar()->setValue(horizontalScrollBar()->maximum() / 2);
  verticalScrollBar()->setValue(0);
}

void CanvasView::mouseMoveEvent(QMouseEvent* event) {
  if (!event->buttons().testFlag(Qt::LeftButton)) return;
  const auto step = event->pos() - grip_;
  grip_ = event->pos();
  horizontalScrollBar()->setValue(horizontalScrollBar()->value() - step.x());
  verticalScrollBar()->setValue(verticalScrollBar()->value() - step.y());
}

void CanvasView::mouseDoubleClickEvent(QMouseEvent*) {
  horizontalScrollBar()->setValue(0);
  verticalScrollBar()->setValue(0);
}
