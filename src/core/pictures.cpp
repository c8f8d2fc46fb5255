#include "core/pictures.h"

#include <QBuffer>
#include <QColorSpace>
#include <QImage>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>
#include <algorithm>
#include <array>

#include "core/encoding.h"

namespace {

// A file of a few bytes can claim to be a picture that fills the memory. These take 256 MB.
constexpr qint64 kMostPixels = 64 << 20;

// A digit too many in the settings mustn't either.
constexpr int kLongestStamp = 5000;

struct Format {
  const char *name, *extension;
  int best_quality;  // -1: loses nothing anyhow
};

constexpr std::array<Format, 6> kFormats{{
    {"jpeg", ".jpg", 100},
    {"png", ".png", -1},
    {"gif", ".gif", -1},
    {"webp", ".webp", 99},  // at 100 it is written without loss and many times larger
    {"bmp", ".bmp", -1},
    {"tiff", ".tif", -1},
}};

const Format* FormatNamed(const QByteArray& name) {
  const auto* const format =
      std::ranges::find_if(kFormats, [&](const Format& known) { return name == known.name; });
  return format == kFormats.end() ? nullptr : format;
}

// A camera held upright turns the picture by a note in the file.
bool LiesOnItsSide(const QImageReader& reader) {
  return reader.transformation().testFlag(QImageIOHandler::TransformationRotate90);
}

QSize SizeAsSeen(const QImageReader& reader) {
  return LiesOnItsSide(reader) ? reader.size().transposed() : reader.size();
}

QSize ScaledToWidth(QSize size, int max_width) {
  if (max_width <= 0 || size.width() <= max_width) return size;
  return {max_width, std::max<int>(1, qint64{max_width} * size.height() / size.width())};
}

bool IsAnimated(const QImageReader& reader, std::string_view bytes) {
  // Qt sees only the first picture of an animated PNG, which says so ahead of its pixels.
  return reader.imageCount() > 1 ||
         (reader.format() == "png" && bytes.find("acTL") < bytes.find("IDAT"));
}

QImage Decoded(QImageReader& reader, QSize size) {
  if (size != SizeAsSeen(reader))
    reader.setScaledSize(LiesOnItsSide(reader) ? size.transposed() : size);
  reader.setAutoTransform(true);
  QImage image = reader.read();
  const auto colors = image.colorSpace().iccProfile().mid(16, 4);
  if (colors == "CMYK") return {};  // Qt can't translate printers' colours, they would be garish
  if (colors != "RGB ") image.setColorSpace({});  // all is written as RGB
  return image;
}

int Quality(const Watermark& watermark) {
  return watermark.quality >= 1 && watermark.quality <= 100 ? watermark.quality : 75;
}

std::string Encoded(const QImage& image, const Format& format, int quality) {
  QBuffer buffer;
  buffer.open(QIODevice::WriteOnly);
  QImageWriter writer(&buffer, format.name);
  writer.setQuality(std::min(quality, format.best_quality));
  return writer.write(image) ? buffer.data().toStdString() : std::string();
}

QImage BuiltInStamp() {
  QImage stamp(200, 100, QImage::Format_ARGB32_Premultiplied);
  stamp.fill(Qt::transparent);
  QPainter painter(&stamp);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(QColor(200, 50, 40), 5));
  painter.drawRoundedRect(QRect(8, 8, 184, 84), 18, 18);
  QFont font;
  font.setPixelSize(38);
  font.setBold(true);
  painter.setFont(font);
  painter.drawText(stamp.rect(), Qt::AlignCenter, "Corvalo");
  return stamp;
}

QImage OnWhite(const QImage& picture) {
  QImage white(picture.size(), QImage::Format_RGB32);
  white.fill(Qt::white);
  QPainter(&white).drawImage(0, 0, picture);
  return white;
}

void RemoveWhite(QImage& image, int least) {
  const auto is_white = [&](QRgb pixel) {
    return std::min({qRed(pixel), qGreen(pixel), qBlue(pixel)}) >= least;
  };
  for (int y = 0; y < image.height(); ++y) {
    auto* const line = reinterpret_cast<QRgb*>(image.scanLine(y));
    std::replace_if(line, line + image.width(), is_white, qRgba(0, 0, 0, 0));
  }
}

QImage Chosen(const Watermark& watermark) {
  QImageReader reader(QString::fromStdString(watermark.file));
  reader.setDecideFormatFromContent(true);
  reader.setAutoTransform(true);
  const int least_white = reader.format() == "jpeg" ? 240 : 255;  // JPEG blurs it near the edges
  QImage stamp = reader.read();
  stamp.convertTo(QImage::Format_ARGB32_Premultiplied);
  // Before scaling, which would blend the white into the edges.
  if (watermark.mode == Watermark::Mode::kWithoutWhite) RemoveWhite(stamp, least_white);
  return stamp;
}

// The picture watermark, ready to be drawn. Null when the chosen file can't be read.
QImage Stamp(const Watermark& watermark) {
  QImage stamp = watermark.file.empty() ? BuiltInStamp() : Chosen(watermark);
  if (stamp.isNull()) return stamp;
  if (watermark.mode == Watermark::Mode::kDarken) stamp = OnWhite(stamp);
  const auto side = [](int wanted, int own) {
    return wanted > 0 ? std::min(wanted, kLongestStamp) : own;
  };
  return stamp.scaled(side(watermark.width, stamp.width()), side(watermark.height, stamp.height()),
                      Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

// Offsets from the left and the top count in 1/400 of `whole`, the others in pixels.
int Place(bool from_end, double offset, double length, int side, int whole) {
  return static_cast<int>(from_end ? side - (offset + length) : offset / 400 * whole);
}

QFont TextFont(const Watermark& watermark, int size) {
  QFont font;
  if (!watermark.font.empty()) font.setFamily(QString::fromStdString(watermark.font));
  font.setPixelSize(size * 4 / 3);  // points of a screen, whatever resolution the picture claims
  font.setStyleStrategy(QFont::NoSubpixelAntialias);  // which is for screens alone
  return font;
}

void DrawText(QPainter& painter, const Watermark& watermark, const std::string& text) {
  const int size = watermark.font_size < 1 ? 36 : watermark.font_size;
  const int width = painter.device()->width(), height = painter.device()->height();
  int x = Place(watermark.text_from_right, watermark.text_x, GbkLength(text) * size / 1.5, width,
                width);
  int y = Place(watermark.text_from_bottom, watermark.text_y, size * 1.3, height, height);

  painter.setFont(TextFont(watermark, size));
  const auto line = QString::fromStdString(text);
  const QRect letters = QFontMetricsF(painter.font()).tightBoundingRect(line).toAlignedRect();
  // Letters that are larger than assumed above would be cut off at the edge.
  if (watermark.text_from_right) x = std::min(x, width - letters.width());
  if (watermark.text_from_bottom) y = std::min(y, height - letters.height());

  const int color = watermark.color;
  painter.setPen(QColor(color & 255, color >> 8 & 255, color >> 16 & 255));
  painter.drawText(QPoint(x, y) - letters.topLeft(), line);
}

void DrawStamp(QPainter& painter, const Watermark& watermark, const QImage& stamp) {
  const int width = painter.device()->width(), height = painter.device()->height();
  const int x = Place(watermark.picture_from_right, watermark.picture_x, stamp.width(), width,
                      width + stamp.width());
  const int y =
      Place(watermark.picture_from_bottom, watermark.picture_y, stamp.height(), height, height);
  if (watermark.mode == Watermark::Mode::kDarken)
    painter.setCompositionMode(QPainter::RasterOp_SourceAndDestination);
  painter.drawImage(x, y, stamp);
}

}  // namespace

std::string WatermarkText(const Watermark& watermark, std::string folder, int number) {
  using enum Watermark::Middle;
  std::erase(folder, '|');
  while (folder.ends_with('\\') || folder.ends_with('/')) folder.pop_back();
  folder.erase(0, folder.find_last_of("\\/") + 1);
  const auto middle = watermark.middle == kFolder   ? folder
                      : watermark.middle == kNumber ? std::to_string(number)
                                                    : std::string();
  return watermark.left + middle + watermark.right;
}

PictureFinisher::PictureFinisher(const Watermark& watermark)
    : watermark_(watermark), stamp_(std::make_unique<QImage>(Stamp(watermark))) {}

PictureFinisher::~PictureFinisher() = default;

bool PictureFinisher::StampIsMissing() const { return stamp_->isNull(); }

FinishedPicture PictureFinisher::Finish(std::string bytes, const PictureWish& wish) const {
  FinishedPicture picture{.bytes = std::move(bytes)};
  QByteArray raw = QByteArray::fromRawData(picture.bytes.data(), picture.bytes.size());
  QBuffer buffer(&raw);
  QImageReader reader(&buffer);
  const auto* format = FormatNamed(reader.format());
  const QSize size = SizeAsSeen(reader);
  if (format == nullptr || size.isEmpty() || qint64{size.width()} * size.height() > kMostPixels)
    return picture;
  picture.width = size.width();
  picture.height = size.height();
  picture.extension = format->extension;

  const QSize target = ScaledToWidth(size, wish.max_width);
  const bool draws = Draws(wish, target);
  if ((target == size && !draws) || IsAnimated(reader, picture.bytes)) return picture;
  QImage image = Decoded(reader, target);
  if (image.isNull()) return picture;
  if (draws) Draw(image, wish);
  // Qt doesn't write GIF, and PNG keeps all that a GIF can show.
  if (picture.extension == ".gif") format = FormatNamed("png");
  auto written = Encoded(image, *format, draws ? Quality(watermark_) : 100);
  if (written.empty()) return picture;
  return {std::move(written), target.width(), target.height(), format->extension};
}

void PictureFinisher::Draw(QImage& image, const PictureWish& wish) const {
  // Only these formats know all ways to combine.
  image.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied
                                          : QImage::Format_RGB32);
  QPainter painter(&image);
  if (!wish.text.empty()) DrawText(painter, watermark_, wish.text);
  if (wish.stamp) DrawStamp(painter, watermark_, *stamp_);
}

bool PictureFinisher::Draws(const PictureWish& wish, QSize size) const {
  const bool is_small =
      size.width() < watermark_.least_width || size.height() < watermark_.least_height;
  return (!wish.text.empty() || (wish.stamp && !StampIsMissing())) &&
         !(watermark_.skip_small && is_small);
}
