// Shops whose items come from data interfaces have nothing to ask for without an item's number.
#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "item/item_web.h"
#include "shop/sample_shop.h"
#include "sites/sites.h"

namespace {

TEST(Links, WithoutAnItemAskNothing) {
  for (const std::string link : {
           "https://www.xiaomiyoupin.com/detail?gid=abc",
           "https://shopee.sg/Nice-i.5.html",
           "https://shopee.sg/product/123/",
           "https://haohuo.jinritemai.com/views/product/item2?id=",
           "http://buy.supermarto.net/common/index.html#shop/item/",
           "http://www.mgebuy.com/item.html?itemId=",
           "https://umall.vip.qq.com/v2/?path=/product/",
       }) {
    SampleShop shop({});
    ItemWeb web(shop, link);
    EXPECT_EQ(FindSite(link).open(link, web).text, "") << link;
    EXPECT_EQ(shop.asked, std::vector<std::string>()) << link;
  }
}

// The window that lists them says what is true.
TEST(Links, OfAllPlatformsHaveTheirShops) {
  std::set<const Site*> listed;
  std::ifstream platforms(TESTS_FOLDER "/../src/app/main_window/platforms.txt");
  for (std::string line; std::getline(platforms, line);)
    listed.insert(&FindSite(line.substr(line.find(' ') + 1)));
  for (const auto& item : ReadSampleItems(SHOP_FOLDER))
    EXPECT_TRUE(listed.contains(&FindSite(item.link))) << item.link;
}

}  // namespace
