// A marketplace item with every box ticked, from its page to the last file.
#include <gtest/gtest.h>

#include "core/address.h"
#include "core/encoding.h"
#include "core/html.h"
#include "core/text.h"
#include "item/fixture.h"
#include "shop/sample_shop.h"
#include "sites/sites.h"

namespace fs = std::filesystem;

namespace {

class MarketplaceItem : public testing::Test {
 protected:
  MarketplaceItem() {
    auto& s = settings_;
    s.other_pictures = s.reviews = s.videos = s.local_page = s.remote_page = s.drop_duplicates =
        s.record_title = s.record_main = s.record_attributes = s.record_description =
            s.record_table = true;
    s.package_for_each = true;
    s.folder_template = "商品ID或日期";
    s.last_review_page = 1;
  }
  Result Save() {
    return SaveItem(FindSite(item_.link), {.link = item_.link}, settings_, shop_, messages_, run_,
                    {});
  }
  std::string Text(const std::string& file) const {
    return GbkToUtf8(ReadWholeFile(folder_.Path() / file));
  }

  const SampleItem item_ = [] {
    for (auto& item : ReadSampleItems(SHOP_FOLDER))
      if (item.file == "marketplace_taobao.txt") return item;
    return SampleItem();
  }();
  SampleShop shop_{{item_}};
  const TestFolder folder_;
  Settings settings_;
  Messages messages_;
  ::Run run_{.folder = folder_.Path()};
};

TEST_F(MarketplaceItem, IsSavedWhole) {
  ASSERT_EQ(Save(), Result::kDone) << messages_.status;
  auto files = folder_.Files();
  const auto is_packed = [](const auto& file) { return Has(file, "CorvaloCSV独立数据包/"); };
  EXPECT_EQ(std::erase_if(files, is_packed), 10U);
  const std::string item = "622884576123/";
  EXPECT_EQ(files, (std::vector<std::string>{item + "CorvaloCSV独立数据包.csv",
                                             item + "下图记录.txt",
                                             item + "主图/1.jpg",
                                             item + "主图/2.jpg",
                                             item + "主图/3.jpg",
                                             item + "主图/622884576123_A.mp4",
                                             item + "主图/622884576123_A_2.mp4",
                                             item + "其他图片/1.jpg",
                                             item + "属性图/Red [A]  5_2.jpg",
                                             item + "属性图/黑色 {加绒}_1.jpg",
                                             item + "手机详情页/1.jpg",
                                             item + "手机详情页/2.jpg",
                                             item + "棉麻外套 加绒 女.url",
                                             item + "细节图/A0.jpg",
                                             item + "细节图/A1.jpg",
                                             item + "细节图/A2.jpg",
                                             item + "细节图/详情.html",
                                             item + "细节图/远程详情页.html",
                                             item + "评论图片/评论内容.txt",
                                             item + "评论图片/评论表格622884576123.xls",
                                             item + "评论图片/（1_1）黑色_1_1_1.jpg",
                                             "下图记录.xls"}));

  for (const auto& address : PictureAddresses(Text(item + "细节图/详情.html")))
    EXPECT_TRUE(fs::exists(UrlDecodeText(Cut(address + "'", "file://", "'")))) << address;
  EXPECT_EQ(PictureAddresses(Text(item + "细节图/远程详情页.html")),
            (std::vector<std::string>{"https://gd.cn/d1.jpg", "https://gd.cn/d2.gif",
                                      "https://gd.cn/table.jpg"}));
  EXPECT_TRUE(Has(Text(item + "下图记录.txt"), "【远程】https://gd.cn/a.jpg\r\n"));
  EXPECT_EQ(Text("下图记录.xls"),
            "店铺名称\t商品标题\t宝贝地址\t主图\t属性图\t价格\t货号\r\n小店 A&B\t棉麻外套 \"加绒\" "
            "女\t" +
                item_.link +
                "\thttps://gd.cn/phone.jpg|https://gd.cn/b.png|https://gd.cn/a.jpg|"
                "\thttps://gd.cn/c2.jpg|https://gd.cn/c1.jpg|\t39.90 - 1,059.00\tK88\r\n");
  EXPECT_EQ(Text(item + "评论图片/评论内容.txt"),
            "2019年01月02日 10:20 （1_1）（黑色）（a**b）很\"好\"\r\n确认收货后3天追加 仍好\r\n\r\n"
            "2019年01月01日 （1_2）（c**d）行\r\n\r\n");
}

TEST_F(MarketplaceItem, IsListedWithItsChoices) {
  settings_.mode = Settings::Mode::kListing;
  settings_.folder_prefix = "P";
  ASSERT_EQ(Save(), Result::kDone);
  EXPECT_TRUE(fs::exists(folder_.Path() / "P622884576123/属性图/P622884576123_黑色 {加绒}"));
  const auto start = item_.link + "\t'622884576123\tK88\tP\tPK88\t";
  const std::string end = "\t39.90 - 1,059.00\t棉麻外套 \"加绒\" 女\r\n";
  const std::string black = "PK88_黑色 {加绒}", red = "PK88_Red [A] (5\")";
  EXPECT_EQ(Text("Corvalo.xls"),
            "地址\t原商品ID\t货号\t前缀\tSKU\t子SKU\t尺寸SKU\t价格\t商品名称\r\n" + start + "\t" +
                end + start + black + "\t" + end + start + black + "\t" + black + "_S" + end +
                start + red + "\t" + end + start + red + "\t" + red + "_S" + end);
}

}  // namespace
