// Every shop reads the made-up pages of tests/shop/ as written there.
#include "sites/sites.h"

#include <gtest/gtest.h>

#include <future>

#include "core/text.h"
#include "item/fixture.h"
#include "item/item_web.h"
#include "shop/sample_shop.h"
#include "sites/show.h"

namespace {

constexpr Wanted kAll{.main = true,
                      .attributes = true,
                      .galleries = true,
                      .mobile = true,
                      .description = true,
                      .other = true,
                      .video = true,
                      .package = true};

class Sites : public testing::TestWithParam<SampleItem> {
 protected:
  Sites() : shop_({GetParam()}), web_(shop_, GetParam().link), site_(FindSite(GetParam().link)) {}

  SampleShop shop_;
  ItemWeb web_;
  const Site& site_;
};

TEST_P(Sites, ReadsItsPages) {
  const auto page = OpenItem(site_, GetParam().link, web_, {});
  ASSERT_FALSE(page.text.empty()) << "the page has no marker";
  auto found = ShowItem(site_.read(page, web_, kAll), page.link);
  if (site_.reviews != nullptr) found += ShowReviews(site_.reviews(page, web_, {}), page.link);
  EXPECT_EQ(found, GetParam().expected);
}

TEST_P(Sites, AsksNothingThatNobodyWants) {
  const auto page = OpenItem(site_, GetParam().link, web_, {});
  shop_.asked.clear();
  site_.read(page, web_, {});
  EXPECT_EQ(shop_.asked, std::vector<std::string>());
}

// Whoever shows no picture or video has failed, and leaves nothing behind.
TEST_P(Sites, SavesItsItem) {
  Settings settings;
  settings.other_pictures = settings.reviews = settings.videos = settings.local_page = true;
  settings.last_review_page = 1;  // some shops want long pauses
  const TestFolder folder;
  ::Run run{.folder = folder.Path()};
  Messages messages;
  const bool has_files = Has(GetParam().expected, " http");
  EXPECT_EQ(SaveItem(site_, {.link = GetParam().link}, settings, shop_, messages, run, {}),
            has_files ? Result::kDone : Result::kFailed)
      << messages.status;
  EXPECT_EQ(folder.Files().empty(), !has_files) << testing::PrintToString(folder.Files());
}

// What comes instead of items that are gone.
class FrontPage : public Web {
  void FetchAll(const std::vector<Request>& requests, const Taker& take) override {
    for (size_t i = 0; i < requests.size(); ++i)
      take(i, {.status = 200, .url = requests[i].url, .body = "<title>首页</title><p>欢迎</p>"});
  }
  std::string BrowserPage(const BrowserTask&) override { return {}; }
};

// All at once, because each asks again after a rest.
TEST(AllSites, LeaveNothingOfPagesWithoutTheItem) {
  std::map<const Site*, std::future<void>> shops;
  for (const auto& [file, link, expected, pages] : ReadSampleItems(SHOP_FOLDER)) {
    const auto& site = FindSite(link);
    if (shops.contains(&site)) continue;
    shops[&site] = std::async(std::launch::async, [&site, link] {
      Settings settings;
      settings.other_pictures = settings.reviews = settings.videos = settings.local_page = true;
      const TestFolder folder;
      ::Run run{.folder = folder.Path() / "run"};
      Messages messages;
      FrontPage web;
      EXPECT_EQ(SaveItem(site, {.link = link}, settings, web, messages, run, {}), Result::kFailed)
          << link;
      EXPECT_FALSE(std::filesystem::exists(run.folder)) << link;
    });
  }
}

std::string Name(const testing::TestParamInfo<SampleItem>& info) {
  std::string name = info.param.file.substr(0, info.param.file.find('.'));
  for (char& c : name)
    if (!isalnum(static_cast<unsigned char>(c))) c = '_';
  return name + "_" + std::to_string(info.index);
}

INSTANTIATE_TEST_SUITE_P(All, Sites, testing::ValuesIn(ReadSampleItems(SHOP_FOLDER)), Name);

}  // namespace
