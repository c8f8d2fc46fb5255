#include <gtest/gtest.h>

#include "item/fixture.h"
#include "shop/sample_shop.h"
#include "sites/sites.h"

namespace {

// What an item's folder holds, by name.
std::map<std::string, std::string> SaveInto(const TestFolder& folder, const SampleItem& item) {
  Settings settings;
  settings.folder_template = "商品标题";
  settings.local_page = settings.remote_page = settings.record_title = true;
  settings.other_pictures = settings.mobile = settings.drop_duplicates = settings.reviews = true;
  settings.package = false;  // it tells the time
  SampleShop shop({item});
  Run run{.folder = folder.Path()};
  Messages messages;
  SaveItem(FindSite(item.link), {.link = item.link}, settings, shop, messages, run, {});
  std::map<std::string, std::string> files;
  for (const auto& file : folder.Files()) files[file] = ReadWholeFile(folder.Path() / file);
  return files;
}

TEST(SecondRun, LeavesItemsOfAllShopsAsTheyAre) {
  for (const auto& item : ReadSampleItems(SHOP_FOLDER)) {
    const TestFolder folder;
    const auto before = SaveInto(folder, item);
    EXPECT_TRUE(SaveInto(folder, item) == before) << item.link;
  }
}

}  // namespace
