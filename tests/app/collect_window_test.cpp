// Drives the four windows that collect links, from the main window's menu back to its list.
#include "app/collect/collect_window.h"

#include <gtest/gtest.h>

#include <QAction>
#include <QApplication>
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QSlider>
#include <QTest>
#include <ctime>

#include "app/main_window/main_window.h"
#include "app/shared/tick_list.h"
#include "app/waiting.h"
#include "core/files.h"
#include "core/test_folder.h"
#include "shop/sample_shop.h"

namespace {

constexpr auto kOld = "https://www.wsy.com/item.htm?id=12\n";

std::string Lines(std::initializer_list<std::string> ids) {
  std::string lines;
  for (const auto& id : ids) lines += "http://item.taobao.com/item.htm?id=" + id + "\n";
  return lines;
}

class CollectWindowTest : public testing::Test {
 protected:
  void OpenMain(WebMaker web = [](std::stop_token, Browser&) {
    return std::make_unique<SampleShop>(ReadSampleItems(TESTS_FOLDER "/demo"));
  }) {
    settings_.save_folder = folder_.Path() / "图片";
    std::filesystem::create_directory(settings_.save_folder);
    settings_.hide_notice = true;  // which would come in front
    SaveSettings(settings_, folder_.Path());
    main_ = std::make_unique<MainWindow>(folder_.Path(),
                                         MainWindow::Outside{std::move(web), [] {}, [] {}});
    main_->show();
    Links()->setPlainText(kOld);
  }
  void Open(const char* action) {
    main_->findChild<QAction*>(action)->trigger();
    for (auto* window : QApplication::topLevelWidgets())
      if (window->isVisible() && qobject_cast<CollectWindow*>(window) != nullptr) tool_ = window;
    ASSERT_TRUE(QTest::qWaitForWindowActive(tool_));
    Get<QSlider>("pause")->setValue(0);
  }

  UrlList* Links() { return main_->findChild<UrlList*>("links"); }
  template <class T = QPushButton>
  T* Get(const char* name) {
    return tool_->findChild<T*>(name);
  }
  std::string Status() { return Get<QLabel>("status")->text().toStdString(); }
  std::string Collected() { return Get<UrlList>("links")->Text(); }

  bool Idle() { return Get("copy")->isEnabled(); }
  // Takes the next step, whichever it is.
  void Enter() {
    QTest::keyClick(tool_->focusWidget(), Qt::Key_Return, Qt::ControlModifier);
    ASSERT_TRUE(WaitFor([&] { return Idle(); }));
  }
  void Answer(QMessageBox::StandardButton button) {
    auto* box = tool_->findChild<QMessageBox*>();
    ASSERT_NE(box, nullptr);
    box->button(button)->click();
    WaitFor([&] { return tool_->findChild<QMessageBox*>() == nullptr; });
  }

  const TestFolder folder_;
  Settings settings_;
  std::unique_ptr<MainWindow> main_;
  QWidget* tool_ = nullptr;
};

TEST_F(CollectWindowTest, BringsLinksFromAnAddressToTheMainList) {
  const struct {
    const char *action, *typed;
    std::string collected;
  } cases[] = {
      {"whole_shop", "demo.taobao.com", Lines({"1", "12", "123", "2", "23"})},
      {"whole_page", "https://demo.taobao.com/category-1.htm", Lines({"123", "12", "1"})},
      {"search", "coat", "-------->coat_淘宝_默认_1-3<--------\n" + Lines({"2", "23"})},
  };
  for (const bool keep : {true, false}) {
    settings_.keep_collected_from = keep;
    for (const auto& [action, typed, collected] : cases) {
      SCOPED_TRACE(std::string(action) + (keep ? ", added" : ", replaced"));
      OpenMain();
      Open(action);
      QTest::keyClicks(tool_->focusWidget(), typed);
      Enter();
      EXPECT_EQ(Collected() + "\n", collected);
      Enter();
      EXPECT_FALSE(tool_->isVisible());
      EXPECT_EQ(Links()->Text() + "\n", (keep ? kOld : "") + collected);
    }
  }
}

// One item is in both, a check comes in the middle, and the last page doesn't come at all.
TEST_F(CollectWindowTest, MakesFoldersOfCategoriesAndKnowsThemNextTime) {
  const auto dresses = "-------->连衣裙<--------\n" + Lines({"123", "12", "1"});
  const auto all = dresses + "-------->大衣<--------\n" + Lines({"2", "23"});
  settings_.keep_collected_from = true;
  OpenMain();
  Open("category");
  QTest::keyClicks(tool_->focusWidget(), "demo.taobao.com");
  Enter();
  EXPECT_EQ(Status(), "共获得 2 个分类！");
  Get<TickList>("categories")->selectAll();
  Enter();
  EXPECT_EQ(Status(), "共获得 5 个宝贝链接！大衣第2页没有读到，请重试！");
  EXPECT_EQ(Collected() + "\n", all);
  Enter();
  EXPECT_EQ(Links()->Text() + "\n", kOld + all);

  Links()->setPlainText(QString::fromStdString(all));
  main_->findChild<QPushButton*>("download")->click();
  ASSERT_TRUE(WaitFor([&] { return !Links()->isReadOnly(); }));
  const auto run = std::filesystem::directory_iterator(settings_.save_folder)->path();
  for (const auto* item :
       {"连衣裙/123_Corvalo_西装连衣裙", "连衣裙/12_Corvalo_针织连衣裙",
        "连衣裙/1_Corvalo_碎花连衣裙", "大衣/2_Corvalo_羊毛大衣", "大衣/23_Corvalo_风衣"})
    EXPECT_TRUE(std::filesystem::is_directory(run / item)) << item;

  settings_.keep_collected_from = false;
  OpenMain();
  Open("category");
  EXPECT_EQ(Get<QLineEdit>("address")->text(), "demo.taobao.com");
  auto* categories = Get<TickList>("categories");
  ASSERT_EQ(categories->topLevelItemCount(), 2);
  EXPECT_TRUE(categories->Chosen().empty());
  categories->topLevelItem(0)->setSelected(true);
  Enter();
  Enter();
  EXPECT_EQ(Links()->Text() + "\n", dresses);
}

}  // namespace
