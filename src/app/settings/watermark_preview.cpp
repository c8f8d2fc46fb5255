#include "app/settings/watermark_preview.h"

#include <QMouseEvent>
#include <QPainter>
#include <QSvgRenderer>
#include <tuple>

namespace {

constexpr int kShown = 340;  // on the screen
constexpr QSize kPicture(800, 800);

QImage Sample() {
  QImage sample(kPicture, QImage::Format_RGB32);
  QPainter painter(&sample);
  QSvgRenderer(QString(":/icons/sample.svg")).render(&painter);
  return sample;
}

std::string SampleText(Watermark watermark) {
  const bool numbered = watermark.middle == Watermark::Middle::kNumber;
  if (numbered) watermark.middle = Watermark::Middle::kFolder;
  return WatermarkText(watermark, numbered ? "X" : "Corvalo文字水印演示", 0);
}

// What the stamp is made of. The rest changes with each step of the mouse.
auto StampParts(const Watermark& watermark) {
  return std::tie(watermark.file, watermark.mode, watermark.width, watermark.height);
}

}  // namespace

WatermarkPreview::WatermarkPreview(QWidget* parent) : QWidget(parent), sample_(Sample()) {
  setFixedSize(kShown, kShown);
  setMouseTracking(true);
  Show({});
}

void WatermarkPreview::Show(const Watermark& watermark) {
  if (!marks_ || StampParts(watermark) != StampParts(watermark_)) stamp_ = Stamp(watermark);
  watermark_ = watermark;
  marks_.emplace(watermark, stamp_);
  wish_ = {.text = watermark.text ? SampleText(watermark) : "", .stamp = watermark.picture};
  update();
}

void WatermarkPreview::paintEvent(QPaintEvent*) {
  auto picture = sample_;
  marks_->Draw(picture, wish_);
  QPainter painter(this);
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  painter.scale(1. * width() / kPicture.width(), 1. * height() / kPicture.height());
  painter.drawImage(0, 0, picture);
  if (pointed_ == Mark::kNone) return;
  painter.setPen(QPen(palette().color(QPalette::Highlight), 2, Qt::DashLine));
  painter.drawRect(PlaceOf(pointed_).adjusted(-3, -3, 3, 3));
}

QRect WatermarkPreview::PlaceOf(Mark mark) const {
  return mark == Mark::kText ? marks_->TextPlace(kPicture, wish_.text)
                             : marks_->StampPlace(kPicture);
}

// The stamp lies over the text.
WatermarkPreview::Mark WatermarkPreview::MarkAt(QPoint point) const {
  if (wish_.stamp && PlaceOf(Mark::kStamp).contains(point)) return Mark::kStamp;
  if (!wish_.text.empty() && PlaceOf(Mark::kText).contains(point)) return Mark::kText;
  return Mark::kNone;
}

QPoint WatermarkPreview::OnPicture(QPointF on_screen) const {
  return (on_screen * kPicture.width() / width()).toPoint();
}

void WatermarkPreview::mousePressEvent(QMouseEvent* event) {
  const auto point = OnPicture(event->position());
  pointed_ = MarkAt(point);
  if (event->button() != Qt::LeftButton || pointed_ == Mark::kNone) return;
  grip_ = point - PlaceOf(pointed_).topLeft();
  setCursor(Qt::ClosedHandCursor);
}

void WatermarkPreview::mouseMoveEvent(QMouseEvent* event) {
  const auto point = OnPicture(event->position());
  if (!grip_) {
    pointed_ = MarkAt(point);
    setCursor(pointed_ == Mark::kNone ? Qt::ArrowCursor : Qt::OpenHandCursor);
    return update();
  }
  // No mark can get lost behind an edge.
  const auto size = PlaceOf(pointed_).size();
  const auto inside = [](int at, int length, int side) {
    return std::clamp(at, std::min(0, side - length), std::max(0, side - length));
  };
  const QPoint place(inside(point.x() - grip_->x(), size.width(), kPicture.width()),
                     inside(point.y() - grip_->y(), size.height(), kPicture.height()));
  if (pointed_ == Mark::kText) {
    emit TextMoved(PictureFinisher::TextOffsets(kPicture, place));
  } else {
    emit StampMoved(marks_->StampOffsets(kPicture, place));
  }
}

void WatermarkPreview::mouseReleaseEvent(QMouseEvent* event) {
  grip_.reset();
  mouseMoveEvent(event);
}

void WatermarkPreview::leaveEvent(QEvent*) {
  pointed_ = Mark::kNone;
  update();
}
