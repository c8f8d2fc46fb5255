#include "app/settings/advanced_settings.h"

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QSpinBox>

#include "core/test_folder.h"

namespace {

class AdvancedSettingsTest : public testing::Test {
 protected:
  void Open() { window_ = std::make_unique<AdvancedSettings>(settings_, folder_.Path()); }

  template <class T>
  T* Get(const char* name) {
    return window_->findChild<T*>(name);
  }
  void Click(const char* name) { Get<QAbstractButton>(name)->click(); }
  bool Ticked(const char* name) { return Get<QAbstractButton>(name)->isChecked(); }
  void Type(const char* name, const char* text) { Get<QLineEdit>(name)->setText(text); }
  std::string Text(const char* name) { return Get<QLineEdit>(name)->text().toStdString(); }
  std::string Preview(const char* name) { return Get<QLabel>(name)->text().toStdString(); }

  const TestFolder folder_;
  Settings settings_;
  std::unique_ptr<AdvancedSettings> window_;
};

TEST_F(AdvancedSettingsTest, ComposesTheFolderTitle) {
  Open();
  EXPECT_EQ(Text("folder_template"), "商品ID或日期_Corvalo_商品标题");
  Click("word_title");
  EXPECT_EQ(Text("folder_template"), "商品ID或日期_Corvalo_");
  Click("word_code");
  EXPECT_EQ(Text("folder_template"), "商品ID或日期_Corvalo_货号");
  Click("word_id");
  EXPECT_EQ(Text("folder_template"), "Corvalo_货号");
  EXPECT_TRUE(Ticked("word_mark") && Ticked("word_code") && !Ticked("word_id"));
  Type("folder_template", "_商品标题");
  Click("separator");
  EXPECT_EQ(Text("folder_template"), "商品标题_");
  EXPECT_TRUE(Ticked("word_title") && !Ticked("word_code"));

  Click("has_prefix");
  Type("folder_prefix", "一二三四五六七");
  EXPECT_EQ(Text("folder_prefix"), "一二三四五六");
  Type("folder_prefix", "春/");
  emit Get<QLineEdit>("folder_prefix")->editingFinished();
  Click("position_first");
  EXPECT_EQ(Preview("folder_preview"), "1_春商品标题_");
  Click("has_prefix");
  EXPECT_EQ(Preview("folder_preview"), "1_商品标题_");
}

TEST_F(AdvancedSettingsTest, ShowsHowPicturesWillBeCalled) {
  Open();
  EXPECT_EQ(Preview("picture_preview"), "1、2、3 ……");
  Click("title_title");
  Get<QSpinBox>("first_number")->setValue(10);
  Get<QSpinBox>("number_step")->setValue(2);
  Get<QComboBox>("count_down")->setCurrentText("递减");
  EXPECT_EQ(Preview("picture_preview"), "商品标题_10、商品标题_8、商品标题_6 ……");
  Get<QComboBox>("number_side")->setCurrentText("编号在左");
  EXPECT_EQ(Preview("picture_preview"), "10_商品标题、8_商品标题、6_商品标题 ……");
  Click("folder_in_names");
  EXPECT_TRUE(Ticked("title_folder"));
  Click("folder_in_names");
  EXPECT_TRUE(Ticked("title_kind"));
  EXPECT_EQ(Preview("picture_preview"), "10_主图、8_主图、6_主图 ……");
}

TEST_F(AdvancedSettingsTest, ChangesNothingBeforeItIsSaved) {
  Open();
  Click("listing");
  Click("one_folder");
  EXPECT_TRUE(Ticked("one_folder")) << "listings need it";
  Click("position_first");
  Click("number_each_kind");
  Get<QSpinBox>("first_review_page")->setValue(7);
  Get<QSpinBox>("last_review_page")->setValue(3);
  window_->reject();
  EXPECT_EQ(settings_.mode, Settings::Mode::kNormal);
  EXPECT_EQ(folder_.Files(), std::vector<std::string>());
  window_->accept();
  for (const auto& saved : {settings_, LoadSettings(folder_.Path())}) {
    EXPECT_EQ(saved.mode, Settings::Mode::kListing);
    EXPECT_TRUE(saved.one_folder && saved.position_first && !saved.number_each_kind);
    EXPECT_EQ(std::pair(saved.first_review_page, saved.last_review_page), std::pair(7, 7));
  }
}

}  // namespace
