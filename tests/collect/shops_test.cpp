// What the samples beside this file can't hold: headers, and addresses that others lead to.
#include <gtest/gtest.h>

#include <boost/regex.hpp>

#include "collect/lists.h"
#include "core/digest.h"

namespace {

// Gives the same page for whatever is asked.
struct OnePage : Web {
  explicit OnePage(std::string text) : page(std::move(text)) {}
  void FetchAll(const std::vector<Request>& requests, const Taker& take) override {
    for (size_t i = 0; i < requests.size(); ++i) {
      asked.push_back(requests[i]);
      take(i, {.status = 200, .url = requests[i].url, .body = page});
    }
  }
  std::string BrowserPage(const BrowserTask&) override { return {}; }
  std::string Cookie(const std::string&, const std::string&) override { return "key_1767225600"; }

  const std::string page;
  std::vector<Request> asked;
};

std::vector<Request> Asked(const CollectOrder::List& list, const WantedPage& wanted,
                           const std::string& page) {
  OnePage web(page);
  const auto opened = list.catalog->open(list.link, web);
  for (const auto way : list.catalog->read) way(opened, web, wanted);
  return web.asked;
}

TEST(JdSearch, NamesItsSortInTheReferer) {
  const auto* const search = std::ranges::find(kSearches, "京东", &KnownSearch::name)->catalog;
  const auto asked = Asked({search, "包"}, {2, Sort::kDearest}, R"("spu_id":"1")");
  ASSERT_EQ(asked.size(), 2);
  const std::string site =
      "Referer: https://search.jd.com/Search?keyword=%E5%8C%85&enc=utf-8&qrst=1&rt=1&stop=1&vt=2"
      "&stock=1&psort=1&click=0&page=";
  for (const auto& [i, page, half] : {std::tuple(0, "5", "3"), std::tuple(1, "7", "4")}) {
    EXPECT_EQ(QueryValue(asked[i].url, "page"), page);
    EXPECT_EQ(asked[i].headers, std::vector{site + half});
  }
}

TEST(JdModules, HearWhoAsks) {
  const auto list = FindList(kShops, "https://mall.jd.com/view_search-7-8-5-1-24-1.html");
  const auto asked =
      Asked(list, {},
            R"(<title></title><div m_render_instance_id="1"></div>)"
            R"(<em>共1条</em><div class="jScrollWrap"><a href="//item.jd.com/1.html">)");
  ASSERT_EQ(asked.size(), 2);
  EXPECT_TRUE(asked[0].headers.empty());
  ASSERT_EQ(asked[1].headers.size(), 1);
  const boost::regex visitor("Cookie: user-key=[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}; cn=0;");
  EXPECT_TRUE(boost::regex_match(asked[1].headers[0], visitor)) << asked[1].headers[0];
}

TEST(AlibabaShops, SignTheirQuestions) {
  const auto last = Asked(FindShop("https://a.1688.com"), {}, "sellerMemberId=b2b-7&").back();
  const auto data = UrlDecodeText(Behind(last.body.value_or(""), "data="));
  EXPECT_TRUE(Has(data, "b2b-7")) << data;
  EXPECT_EQ(QueryValue(last.url, "sign"), Md5("key&" + QueryValue(last.url, "t") + "&" +
                                              QueryValue(last.url, "appKey") + "&" + data));
}

struct Answer {
  const char *shop, *link, *text;
  bool asks;
};
void PrintTo(const Answer& answer, std::ostream* out) { *out << answer.link << answer.text; }

class Checks : public testing::TestWithParam<Answer> {};

TEST_P(Checks, AreShownWhereTheyStand) {
  const auto& [shop, link, text, asks] = GetParam();
  EXPECT_EQ(FindShop(shop).catalog->check({link, text}).url, asks ? link : "");
}

constexpr auto k1688 = "https://a.1688.com/page/offerlist.htm", kJd = "https://mall.jd.com/",
               kStore = "https://www.aliexpress.com/store/1";
INSTANTIATE_TEST_SUITE_P(
    All, Checks,
    testing::Values(
        Answer{k1688, "https://login.1688.com/member/signin.htm?Done=x", "<form>", true},
        Answer{k1688, k1688, "<span>登录</span>", true},
        Answer{k1688, k1688, "<span>登录</span><a href='//detail.1688.com/offer/1.html'>", false},
        Answer{k1688, k1688, "<ul></ul>", false},
        Answer{kJd, "https://passport.jd.com/new/login.aspx?ReturnUrl=https%3A%2F%2Fmall.jd.com%2F",
               "<form>", true},
        Answer{kJd,
               "https://passport.jd.com/new/login.aspx?ReturnUrl=http%3A%2F%2Fshop.m.jd.com%2F",
               "<form>", false},
        Answer{kJd, kJd, "<a href='//passport.jd.com/new/login.aspx'>请登录</a>", false},
        Answer{kStore, kStore, "Please input captcha", true},
        Answer{kStore, kStore, "The Best Value Online <a class='pic-rind'>", false}));

}  // namespace
