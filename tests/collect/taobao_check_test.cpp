#include "collect/taobao_check.h"

#include <gtest/gtest.h>

namespace {

constexpr auto kLink = "https://a.tmall.com/i/asynSearch.htm?mid=w-1-0";

struct Answer {
  const char *text, *shown, *hint = "完成验证";
};
void PrintTo(const Answer& answer, std::ostream* out) { *out << answer.text; }

class TaobaoChecks : public testing::TestWithParam<Answer> {};

TEST_P(TaobaoChecks, AreShownWhereTheyAre) {
  const auto task = TaobaoCheck({kLink, GetParam().text});
  EXPECT_EQ(task.url, GetParam().shown);
  EXPECT_TRUE(task.url.empty() || Has(task.hint, GetParam().hint)) << task.hint;
}

INSTANTIATE_TEST_SUITE_P(
    All, TaobaoChecks,
    testing::Values(
        Answer{R"({"rgv587_flag":"sm","url":"https://d.tmall.com:443//a.tmall.com/punish?x=1"})",
               "https://d.tmall.com:443//a.tmall.com/punish?x=1"},
        Answer{R"(x({"url": "https:\/\/sec.taobao.com\/query.htm?sellerId=1"}))",
               "https://sec.taobao.com/query.htm?sellerId=1"},
        Answer{R"(<script>try{window.parent.postMessage("sm, url: )"
               R"(https://sec.taobao.com/check?a=1&amp;b=2", "*")}</script>)",
               "https://sec.taobao.com/check?a=1&b=2"},
        Answer{"<html><title>X5</title>", kLink},
        Answer{"<p data-nc-lang=_startTEXT>滑动</p>", kLink, "访问被限制了"},
        Answer{"<script>window.location.href='//pass.tmall.com/a'</script>",
               "https://pass.tmall.com/a"},
        // None of these
        Answer{R"({"url":"https://tmall.com.example.org/punish?x=1"})", ""},
        Answer{R"({"items":[{"item_id":"1","url":"//detail.m.tmall.com/item.htm?id=1"}]})", ""},
        Answer{R"(<b class="J_TWidget">"sm"</b><script>window.location.href='//www.tmall.com')",
               ""},
        Answer{R"({"totalPage":"0","shop":{"url":"//a.m.tmall.com"}})", ""},
        Answer{"<h1>店铺不存在</h1><script>window.location.href='//www.tmall.com'</script>", ""},
        Answer{"<!-- default render error-->", ""}, Answer{"", ""}));

TEST(TaobaoLogIns, AreShownFirst) {
  const std::string login = "https://login.taobao.com/member/login.jhtml?redirectURL=x";
  const auto task = TaobaoCheck({login, "<form>"});
  EXPECT_EQ(task.url, login);
  EXPECT_EQ(task.hint, "请先登录淘宝网再操作！");
}

}  // namespace
