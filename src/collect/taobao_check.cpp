#include "collect/taobao_check.h"

namespace {

constexpr auto kRobot = "系统发现您的网络环境有异常，为保证正常使用，请完成验证。";

// Pages that are a check themselves
struct CheckPage {
  std::string_view sign;
  const char* hint = kRobot;
};
constexpr CheckPage kPages[] = {
    {"data-nc-lang=_startTEXT>", "访问被限制了，请验证后继续操作！"},
    {"J_CodeContainer"},
    {"pin.aliyun.com/get_img?identity"},
    {"<title>X5</title>"},
    {"咱是正常人"},
    {"发现您的网络环境有异常"},
};

// Any of these shows that the list has come.
const std::vector<PageSign> kList = {{"sellerId"},  {"item_id'"},  {"/item.htm?id="},
                                     {"?mid=w"},    {"page-info"}, {"ui-page-s-len"},
                                     {"J_TWidget"}, {",smSign:"},  {"data-widgetid="}};

const std::vector<PageSign> kData = {{"item_id'"}, {"total_page'"}, {"totalPage'"}};

// The address that an answer without items sends the user to. Some wrap it into a message for the
// page around them.
std::string CheckAddress(const std::string& text) {
  if (const auto checks = Addresses(text, "//sec.taobao.com/query.htm?"); !checks.empty())
    return checks.front();
  if (const auto wrapped = Behind(text, "try{window.parent.postMessage"); !wrapped.empty()) {
    const auto target = FirstOf({Behind(wrapped, "sm, url:"), Behind(wrapped, "sm,url:")});
    const auto addresses = Addresses(target, "//");
    return addresses.empty() ? std::string() : addresses.front();
  }
  const bool is_data = !Has(text, "<"), says_nothing = PlainText(text).empty();
  if (is_data) return IsWanted(text, kData) ? "" : FilledValue(text, "url");
  return says_nothing && !IsWanted(text, kList) ? Cut(text, "window.location.href='", "'") : "";
}

bool IsOwn(const std::string& address) {
  constexpr std::string_view kSites[] = {".taobao.com", ".tmall.com", ".tmall.hk", ".jiyoujia.com"};
  const auto host = "." + HostOf(address);
  return std::ranges::any_of(kSites, [&](auto site) { return host.ends_with(site); });
}

}  // namespace

BrowserTask TaobaoCheck(const Page& answer) {
  if (HostOf(answer.link).starts_with("login.") && IsOwn(answer.link))
    return {.url = answer.link, .hint = "请先登录淘宝网再操作！", .ready = kList};
  for (const auto& [sign, hint] : kPages)
    if (Has(answer.text, sign)) return {.url = answer.link, .hint = hint, .ready = kList};
  const auto address = Resolve(answer.link, CheckAddress(answer.text));
  if (!IsOwn(address)) return {};
  return {.url = address, .hint = kRobot, .ready = kList};
}
