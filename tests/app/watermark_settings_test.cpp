#include "app/settings/watermark_settings.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QImage>
#include <QLabel>
#include <QLineEdit>
#include <QMouseEvent>
#include <QSpinBox>

#include "app/settings/watermark_preview.h"
#include "core/files.h"
#include "core/test_folder.h"

namespace {

class WatermarkSettingsTest : public testing::Test {
 protected:
  WatermarkSettingsTest() {
    QImage stamp(100, 50, QImage::Format_RGB32);
    stamp.fill(Qt::red);
    stamp.save(QString::fromStdString(File("stamp.png")));
    mark_.text = mark_.picture = true;
    mark_.left = "新款";
    mark_.file = File("stamp.png");
  }

  std::string File(const char* name) { return folder_.Path() / name; }
  void Open() { window_ = std::make_unique<WatermarkSettings>(settings_, folder_.Path()); }
  template <class T>
  T* Get(const char* name) {
    return window_->findChild<T*>(name);
  }
  // Points on the picture of 800 × 800 that the preview shows.
  void Drag(QPoint from, QPoint to) {
    auto* preview = Get<WatermarkPreview>("preview");
    const auto send = [&](QEvent::Type type, QPoint point, Qt::MouseButtons buttons) {
      const auto at = QPointF(point) * preview->width() / 800;
      QMouseEvent event(type, at, at, Qt::LeftButton, buttons, Qt::NoModifier);
      QApplication::sendEvent(preview, &event);
    };
    send(QEvent::MouseButtonPress, from, Qt::LeftButton);
    send(QEvent::MouseMove, to, Qt::LeftButton);
    send(QEvent::MouseButtonRelease, to, Qt::NoButton);
  }

  const TestFolder folder_;
  Settings settings_;
  Watermark& mark_ = settings_.watermark;
  std::unique_ptr<WatermarkSettings> window_;
};

TEST_F(WatermarkSettingsTest, PutsTheMarksWhereTheMouseLeavesThem) {
  constexpr QSize kPicture(800, 800);
  mark_.picture_from_right = mark_.text_from_bottom = true;
  Open();
  const PictureFinisher before(mark_);
  const auto stamp = before.StampPlace(kPicture).topLeft(),
             text = before.TextPlace(kPicture, "新款").topLeft();
  Drag(stamp + QPoint(10, 10), {310, 410});
  Drag(text + QPoint(10, 10), {110, 190});
  Drag({798, 0}, {0, 0});  // nothing lies there
  window_->accept();

  const PictureFinisher after(LoadSettings(folder_.Path()).watermark);
  const QPoint off = after.StampPlace(kPicture).topLeft() - QPoint(300, 400);
  EXPECT_LE(off.manhattanLength(), 2) << off.x() << " " << off.y();
  EXPECT_EQ(after.TextPlace(kPicture, "新款").topLeft(), QPoint(100, 180));

  Drag({310, 410}, {-1000, 1800});
  Drag({110, 190}, {1800, -1000});
  window_->accept();
  const PictureFinisher edge(mark_);
  EXPECT_TRUE(QRect({}, kPicture).adjusted(-2, -2, 2, 2).contains(edge.StampPlace(kPicture)));
  EXPECT_TRUE(
      QRect({}, kPicture).adjusted(-2, -2, 2, 2).contains(edge.TextPlace(kPicture, "新款")));
}

TEST_F(WatermarkSettingsTest, TakesTheSizeOfANewPicture) {
  Open();
  EXPECT_EQ(Get<QSpinBox>("stamp_width")->value(), 100);
  QImage(30, 20, QImage::Format_RGB32).save(QString::fromStdString(File("other.png")));
  Get<QLineEdit>("file")->setText(QString::fromStdString(File("other.png")));
  window_->accept();
  EXPECT_EQ(QSize(mark_.width, mark_.height), QSize(30, 20));
}

TEST_F(WatermarkSettingsTest, SaysWhenNoPictureGetsAMark) {
  Open();
  const auto* hint = Get<QLabel>("hint");
  EXPECT_TRUE(hint->text().startsWith("请勾选"));
  Get<QCheckBox>("picture_main")->click();
  EXPECT_TRUE(hint->text().startsWith("请勾选")) << "the text is still on none";
  Get<QCheckBox>("text_description")->click();
  EXPECT_FALSE(hint->text().startsWith("请勾选"));
}

// It may lie on a disk that isn't plugged in.
TEST_F(WatermarkSettingsTest, KeepsAllOfAPictureThatIsAway) {
  mark_.file = "/media/usb/stamp.png";
  mark_.width = 70;
  mark_.picture_x = 120;
  SaveSettings(settings_, folder_.Path());
  const auto written = ReadWholeFile(File("vodr_set.ini"));
  Open();
  EXPECT_TRUE(Get<WatermarkPreview>("preview")->StampIsMissing());
  Get<QComboBox>("mode")->setCurrentText("滤色");
  EXPECT_EQ(ReadWholeFile(File("vodr_set.ini")), written);
  window_->accept();
  const auto kept = LoadSettings(folder_.Path()).watermark;
  EXPECT_EQ(kept.file, "/media/usb/stamp.png");
  EXPECT_EQ(QPoint(kept.width, kept.picture_x), QPoint(70, 120));
  EXPECT_EQ(kept.mode, Watermark::Mode::kDarken);
}

}  // namespace
