// One item of every shop, through the real window.
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QPushButton>
#include <set>

#include "app/main_window/main_window.h"
#include "app/shared/url_list.h"
#include "core/test_folder.h"
#include "shop/sample_shop.h"
#include "sites/sites.h"

namespace {

TEST(MainWindow, DownloadsOneItemOfEveryShop) {
  const TestFolder folder;
  const auto samples = ReadSampleItems(SHOP_FOLDER);
  QStringList links;
  std::set<const Site*> shops;
  for (const auto& item : samples) {
    const bool has_files = item.expected.find(" http") != std::string::npos;
    if (has_files && shops.insert(&FindSite(item.link)).second)
      links << QString::fromStdString(item.link);
  }
  Settings settings;
  settings.save_folder = folder.Path() / "图片";
  settings.remove_finished = settings.silent = true;
  std::filesystem::create_directory(settings.save_folder);
  SaveSettings(settings, folder.Path());

  MainWindow window(folder.Path(),
                    {.web = [&](auto, auto&) { return std::make_unique<SampleShop>(samples); },
                     .beep = [] {},
                     .power_off = [] {}});
  window.show();
  auto* list = window.findChild<UrlList*>("links");
  auto* button = window.findChild<QPushButton*>("download");
  list->setPlainText(links.join('\n'));
  const auto idle = button->text();
  button->click();
  QElapsedTimer timer;
  for (timer.start(); button->text() != idle && timer.elapsed() < 120'000;)
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents | QEventLoop::AllEvents, 20);
  EXPECT_EQ(button->text(), idle) << "the run ends by itself";
  EXPECT_EQ(list->Text(), "");

  const auto run = std::filesystem::directory_iterator(settings.save_folder)->path();
  const auto items = std::ranges::count_if(std::filesystem::directory_iterator(run),
                                           [](const auto& entry) { return entry.is_directory(); });
  EXPECT_GE(items, links.size());
}

}  // namespace
