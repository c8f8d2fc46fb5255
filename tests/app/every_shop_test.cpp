// Items of every shop, through the real window.
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QPushButton>
#include <map>

#include "app/main_window/main_window.h"
#include "app/shared/url_list.h"
#include "core/test_folder.h"
#include "shop/sample_shop.h"
#include "sites/sites.h"

namespace {

// The oldest and the newest form of its pages, which stand first and last.
QStringList LinksOfEveryShop(const std::vector<SampleItem>& samples) {
  std::map<const Site*, std::pair<QString, QString>> shops;
  for (const auto& item : samples) {
    const bool is_whole = item.expected.find("main http") != std::string::npos;
    const bool is_article = item.expected.find("picture in") != std::string::npos;
    if (!is_whole && !(FindSite(item.link).article && is_article)) continue;
    const auto link = QString::fromStdString(item.link);
    shops.try_emplace(&FindSite(item.link), link, link).first->second.second = link;
  }
  QStringList links;
  for (const auto& [site, ends] : shops) links << ends.first << ends.second;
  links.removeDuplicates();
  return links;
}

TEST(MainWindow, DownloadsItemsOfEveryShop) {
  const TestFolder folder;
  const auto samples = ReadSampleItems(SHOP_FOLDER);
  const auto links = LinksOfEveryShop(samples);
  Settings settings;
  settings.save_folder = folder.Path() / "图片";
  settings.remove_finished = settings.silent = settings.videos = true;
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
