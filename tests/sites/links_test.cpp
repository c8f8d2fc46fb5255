// Shops whose items come from data interfaces have nothing to ask for without an item's number.
#include <gtest/gtest.h>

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

}  // namespace
