#include "app/tools/long_picture.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <algorithm>
#include <filesystem>
#include <map>
#include <random>

#include "core/encoding.h"
#include "core/files.h"
#include "core/pictures.h"
#include "core/text.h"

namespace fs = std::filesystem;

namespace {

constexpr auto kPage = R"(<html>
<head>
<title>Pellora长图拼接切图</title>
<meta http-equiv="Content-Type" content="text/html; charset=gb2312">
</head>
<body bgcolor="#FFFFFF" leftmargin="0" topmargin="0" marginwidth="0" marginheight="0">
<table id="qmre" width="[w1]" height="[h1]" border="0" cellpadding="0" cellspacing="0">
[rows]</table>
</body>
</html>
)";
// Blocks, because most shops' pages leave room for letters below a picture in a line.
constexpr auto kRow =
    R"(<tr><td><img src="[url]" width="[w2]" alt="Pellora" style="display:block"></td></tr>)"
    "\n";

// Is drawn a part at a time from top to bottom, so that it may be as high as the user likes.
class Canvas {
 public:
  Canvas(const std::vector<Piece>& pieces, QSize size, std::function<bool(int percent)> go_on)
      : pieces_(pieces), places_(Places(pieces)), size_(size), go_on_(std::move(go_on)) {}

  QRect Area() const { return {{}, size_}; }

  QImage Draw(const QRect& part) {
    QImage image(part.size(), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    for (size_t i = 0; i < pieces_.size(); ++i) {
      const auto seen = places_[i] & part;
      if (seen.isEmpty()) continue;
      painter.drawImage(seen.topLeft() - part.topLeft(), Picture(i),
                        seen.translated(-places_[i].topLeft()));
      if (!go_on_(100 * seen.bottom() / size_.height())) break;
    }
    // The next part begins with the last two lines of this one.
    std::erase_if(pictures_, [&](const auto& picture) {
      return places_[picture.first].bottom() < part.bottom() - 1;
    });
    return image;
  }

  const std::vector<std::string>& Unreadable() const { return unreadable_; }

 private:
  const QImage& Picture(size_t i) {
    if (const auto known = pictures_.find(i); known != pictures_.end()) return known->second;
    auto picture = ReadPicture(pieces_[i].file, places_[i].size());
    if (picture.isNull()) unreadable_.push_back(pieces_[i].file);
    return pictures_[i] = std::move(picture);
  }

  const std::vector<Piece>& pieces_;
  const std::vector<QRect> places_;
  const QSize size_;
  const std::function<bool(int percent)> go_on_;
  std::map<size_t, QImage> pictures_;  // that the next part may need
  std::vector<std::string> unreadable_;
};

// Mixes each pixel with those around it, as JPEG encoders do to smooth a picture.
QImage Softened(const QImage& image, int strength) {
  if (strength == 0) return image;
  constexpr int kWhole = 1024, kPixel = 4;
  strength = std::min(strength, 100);
  QImage soft(image.size(), image.format());
  const int last = image.height() - 1, width = kPixel * image.width();
  for (int y = 0; y <= last; ++y) {
    const uchar* const lines[] = {image.constScanLine(std::max(y - 1, 0)), image.constScanLine(y),
                                  image.constScanLine(std::min(y + 1, last))};
    uchar* const out = soft.scanLine(y);
    for (int x = 0; x < width; ++x) {
      const int left = x < kPixel ? x : x - kPixel, right = x + kPixel < width ? x + kPixel : x;
      int around = -lines[1][x];
      for (const auto* line : lines) around += line[left] + line[x] + line[right];
      out[x] = (lines[1][x] * (kWhole - 8 * strength) + around * strength + kWhole / 2) / kWhole;
    }
  }
  return soft;
}

QImage Slice(Canvas& canvas, const QRect& slice, const LongPicture& options) {
  // With the lines above and below it, so that softening leaves no seams.
  const auto drawn = slice.adjusted(0, -1, 0, 1) & canvas.Area();
  const auto image =
      Softened(canvas.Draw(drawn), options.smooth).copy(slice.translated(-drawn.topLeft()));
  return options.gray ? image.convertToFormat(QImage::Format_Grayscale8) : image;
}

void WriteJpeg(const fs::path& file, const QImage& image, int quality) {
  QBuffer buffer;
  buffer.open(QIODevice::WriteOnly);
  if (!image.save(&buffer, "JPG", quality))  // no JPEG is higher than 65,500 pixels
    throw fs::filesystem_error("no JPEG", file, std::make_error_code(std::errc::file_too_large));
  WriteWholeFile(file, buffer.data().toStdString());
}

// Files of which the user wants all or none.
class Series {
 public:
  Series() = default;
  ~Series() {
    std::error_code ignored;
    for (const auto& file : files_) fs::remove(file, ignored);
  }
  Series(const Series&) = delete;
  Series& operator=(const Series&) = delete;

  void Add(fs::path file) { files_.push_back(std::move(file)); }
  void Keep() { files_.clear(); }

 private:
  std::vector<fs::path> files_;
};

std::string Name(size_t pictures) { return TimeText("%Y%m%d%H%M%S-") + std::to_string(pictures); }

}  // namespace

std::vector<QRect> Places(const std::vector<Piece>& pieces) {
  std::vector<QRect> places;
  int bottom = 0;
  for (const auto& piece : pieces) {
    places.emplace_back(piece.left, bottom + piece.top, piece.width, piece.height);
    bottom += piece.top + piece.height;
  }
  return places;
}

std::vector<int> EqualSlices(int canvas, int slice) {
  slice = std::max(1, slice);
  std::vector<int> slices(canvas / slice, slice);
  if (canvas % slice != 0) slices.push_back(canvas % slice);
  return slices;
}

std::vector<int> RandomSlices(int canvas, int least, int most) {
  most = std::clamp(most, 1, std::max(1, canvas));
  least = std::clamp(least, 1, most);
  std::random_device random;
  std::vector<int> slices;
  while (canvas > 0) {
    const int slice = std::uniform_int_distribution(least, most)(random);
    slices.push_back(canvas - slice < least ? canvas : slice);
    canvas -= slices.back();
  }
  return slices;
}

std::vector<std::string> SaveLongPicture(const std::vector<Piece>& pieces,
                                         const LongPicture& options, const std::stop_token& stop,
                                         const std::function<void(int percent)>& progress) {
  const auto slices = options.random_slices
                          ? RandomSlices(options.height, options.least_slice, options.largest_slice)
                          : EqualSlices(options.height, options.slice);
  const size_t digits = options.random_slices ? 5 : std::to_string(slices.size()).size() + 1;
  const bool uncut = !options.random_slices && options.height < options.slice;
  const fs::path folder = options.folder;
  const auto name = Name(pieces.size()), width = std::to_string(options.width);

  Canvas canvas(pieces, {options.width, options.height}, [&](int percent) {
    progress(percent);
    return !stop.stop_requested();
  });
  Series files;
  std::string rows;
  int top = 0;
  for (size_t i = 0; i < slices.size(); ++i) {
    const auto image = Slice(canvas, {0, top, options.width, slices[i]}, options);
    if (stop.stop_requested()) return {};
    const auto file = name + (uncut ? "" : "_" + Padded(i + 1, digits)) + ".jpg";
    WriteJpeg(folder / file, image, options.quality);
    files.Add(folder / file);
    rows += Replace(Replace(kRow, "[url]", file), "[w2]", width);
    top += slices[i];
  }
  if (!uncut) {
    const auto page =
        Replace(Replace(Replace(kPage, "[w1]", width), "[h1]", std::to_string(options.height)),
                "[rows]", rows);
    WriteWholeFile(folder / (name + ".html"), Utf8BytesToGbk(Replace(page, "\n", "\r\n")));
  }
  files.Keep();
  return canvas.Unreadable();
}
