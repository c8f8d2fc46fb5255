#include "app/tools/long_picture.h"

#include <gtest/gtest.h>

#include <QImage>
#include <algorithm>
#include <filesystem>
#include <numeric>

#include "core/files.h"
#include "core/test_folder.h"
#include "core/text.h"

namespace {

using Heights = std::vector<int>;

TEST(LongPicture, IsCutIntoEqualSlices) {
  EXPECT_EQ(EqualSlices(1000, 300), (Heights{300, 300, 300, 100}));
  EXPECT_EQ(EqualSlices(900, 300), (Heights{300, 300, 300}));
  EXPECT_EQ(EqualSlices(250, 300), (Heights{250}));
  EXPECT_EQ(EqualSlices(2, 0), (Heights{1, 1}));
}

TEST(LongPicture, IsCutIntoRandomSlicesOfEnoughHeight) {
  const struct {
    int canvas, least, most, lowest;
  } kCases[] = {{420, 50, 200, 50}, {30, 50, 200, 30}, {990, 200, 50, 50}, {5, 0, 0, 1}};
  for (const auto& [canvas, least, most, lowest] : kCases) {
    for (int i = 0; i < 300; ++i) {
      const auto slices = RandomSlices(canvas, least, most);
      EXPECT_EQ(std::accumulate(slices.begin(), slices.end(), 0), canvas);
      EXPECT_GE(std::ranges::min(slices), lowest);
    }
  }
}

class SavedLongPicture : public testing::Test {
 protected:
  SavedLongPicture() {
    options_.folder = folder_.Path() / "out";
    options_.width = 48;
    options_.height = 1000;
    options_.slice = 300;
    options_.quality = 100;
    pieces_ = {{Picture("a.png", 600), 48, 600}, {Picture("b.png", 380), 40, 380, 8, 20}};
  }

  // Each line has a grey of its own.
  std::string Picture(const char* name, int height) {
    QImage image(48, height, QImage::Format_RGB32);
    for (int y = 0; y < height; ++y)
      std::fill_n(reinterpret_cast<QRgb*>(image.scanLine(y)), 48, qRgb(Grey(y), Grey(y), Grey(y)));
    const auto file = (folder_.Path() / name).string();
    EXPECT_TRUE(image.save(QString::fromStdString(file)));
    return file;
  }
  static int Grey(int y) { return 20 + y * 3 % 200; }

  std::vector<std::string> Save(const std::stop_token& stop = {}) {
    return SaveLongPicture(pieces_, options_, stop, [&](int percent) { progress_ = percent; });
  }
  // Their endings: the beginning is the time.
  std::vector<std::string> Files() const {
    std::vector<std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator(options_.folder))
      files.push_back(
          entry.path().filename().string().substr(std::string("20240131235959").size()));
    std::ranges::sort(files);
    return files;
  }
  // The pictures of the page, one under the other.
  QImage Shown() const {
    QImage shown(options_.width, options_.height, QImage::Format_RGB32);
    int top = 0;
    for (const auto& file : std::filesystem::directory_iterator(options_.folder)) {
      if (file.path().extension() != ".html") continue;
      for (const auto& name : Values(ReadWholeFile(file), "src")) {
        const QImage slice(QString::fromStdString(file.path().parent_path() / name));
        for (int y = 0; y < slice.height() && top < shown.height(); ++y, ++top)
          for (int x = 0; x < slice.width(); ++x) shown.setPixel(x, top, slice.pixel(x, y));
      }
    }
    EXPECT_EQ(top, options_.height);
    return shown;
  }

  const TestFolder folder_;
  LongPicture options_;
  std::vector<Piece> pieces_;
  int progress_ = 0;
};

TEST_F(SavedLongPicture, ShowsEachLineInItsPlace) {
  for (const bool random : {false, true}) {
    options_.random_slices = random;
    EXPECT_TRUE(Save().empty());
    EXPECT_EQ(progress_, 99);
    if (!random) {
      EXPECT_EQ(Files(), (std::vector<std::string>{"-2.html", "-2_01.jpg", "-2_02.jpg", "-2_03.jpg",
                                                   "-2_04.jpg"}));
    }
    const auto shown = Shown();
    for (int y = 0; y < 1000; ++y) {
      const int grey = y < 600 ? Grey(y) : y < 620 ? 255 : Grey(y - 620);
      ASSERT_NEAR(qGray(shown.pixel(30, y)), grey, 4) << y;
      ASSERT_NEAR(qGray(shown.pixel(2, y)), y < 600 ? grey : 255, 4) << y;
    }
    std::filesystem::remove_all(options_.folder);
  }
}

TEST_F(SavedLongPicture, HasNoSeamsWhenSoftened) {
  options_.smooth = 100;
  Save();
  const auto cut = Shown();
  std::filesystem::remove_all(options_.folder);
  options_.slice = 1001;
  Save();
  ASSERT_EQ(Files(), std::vector<std::string>{"-2.jpg"});
  const auto file = std::filesystem::directory_iterator(options_.folder)->path();
  const QImage uncut(QString::fromStdString(file));
  for (int y = 0; y < 1000; ++y) ASSERT_NEAR(qGray(cut.pixel(30, y)), qGray(uncut.pixel(30, y)), 4);
}

TEST_F(SavedLongPicture, LeavesNothingHalfDone) {
  std::stop_source stop;
  SaveLongPicture(pieces_, options_, stop.get_token(), [&](int percent) {
    if (percent > 70) stop.request_stop();
  });
  EXPECT_EQ(Files(), std::vector<std::string>());

  options_.height = options_.slice = 70000;  // more than a JPEG can hold
  EXPECT_THROW(Save(), std::filesystem::filesystem_error);
  EXPECT_EQ(Files(), std::vector<std::string>());
}

TEST_F(SavedLongPicture, TellsWhatIsMissing) {
  std::filesystem::remove(pieces_[0].file);
  EXPECT_EQ(Save(), std::vector<std::string>{pieces_[0].file});
  const auto shown = Shown();
  EXPECT_EQ(qGray(shown.pixel(30, 300)), 255);
  EXPECT_NEAR(qGray(shown.pixel(30, 700)), Grey(80), 4);
}

}  // namespace
