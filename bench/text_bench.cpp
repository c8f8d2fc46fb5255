// Cuts and cleans a page of 5 MB, with what is looked for at its end or not there at all.
#include <benchmark/benchmark.h>

#include "core/encoding.h"
#include "core/html.h"
#include "core/text.h"
#include "item/site.h"
#include "sites/sites.h"

namespace {

constexpr size_t kPageSize = 5'000'000;

std::string MakePage() {
  std::string page = "<html><title>Lazada 连衣裙</title><body>";
  for (int i = 0; page.size() < kPageSize; ++i) {
    const auto n = std::to_string(i);
    page +=
        "<div class=\"card card-" + n + "\"><a href=\"//www.shop.cn/item/" + n +
        ".html?spm=a21\" title='新款连衣裙 " + n + "'><img data-src=\"//img.shop.cn/i" + n +
        "/O1CN01_!!6000.jpg_200x200.jpg\" src=\"//img.shop.cn/s.gif\"></a><p>价格&nbsp;¥" + n +
        "</p></div>\n<script>window.items.push({\"itemId\":" + n +
        ",\"name\":\"\\u8fde\\u8863\\u88d9\",\"price\":\"12.50\",\"skus\":[{\"id\":1}]});</script>";
  }
  return page +
         R"(<script>{"skuGalleries":{"0":[{"poster":"//h.sg/x.jpg"}]},"properties":[{"values":[
            {"image":"//h.sg/r.jpg","name":"Red"}]}]}</script><div class="detail-content"><p>Soft</p>
            <img src="//h.sg/d.jpg"></div><ul><li>货号：X9</li></ul></body></html>)";
}

const std::string& PageText() {
  static const auto page = MakePage();
  return page;
}

template <class Work>
void OnPage(benchmark::State& state, Work work) {
  const auto& page = PageText();
  for (auto _ : state) benchmark::DoNotOptimize(work(page));
  state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * page.size()));
}

#define ON_PAGE(name, work)                                   \
  BENCHMARK_CAPTURE(OnPage, name, [](std::string_view page) { \
    return work;                                              \
  })->Unit(benchmark::kMillisecond)

ON_PAGE(Has, Has(page, "document.location.reload();"));
ON_PAGE(Cut, Cut(page, "skuGalleries':{", "]"));
ON_PAGE(Value, Value(page, "sellerId"));
ON_PAGE(Values, Values(page, "itemId"));
ON_PAGE(Entries, Entries(page, "properties"));
ON_PAGE(Pieces, Pieces(page, "<div"));
ON_PAGE(Replace, Replace(page, "<p>", ""));
ON_PAGE(Addresses, Addresses(page, ".mp4"));
ON_PAGE(Element, Element(page, "detail-content"));
ON_PAGE(WholeBody, Element(page, "<body"));
ON_PAGE(Labelled, Labelled(page, "货号"));
ON_PAGE(PictureAddresses, PictureAddresses(page));
ON_PAGE(Html, Html(page));
ON_PAGE(PlainText, PlainText(page));
ON_PAGE(StripDetailLinks, StripDetailLinks(page));
ON_PAGE(StripDetailImageMaps, StripDetailImageMaps(page));
ON_PAGE(DecodeUtf8, PageBytesToText(page));

void DecodeGbk(benchmark::State& state) {
  const auto bytes = Utf8BytesToGbk(PageText());
  for (auto _ : state) benchmark::DoNotOptimize(PageBytesToText(bytes));
}
BENCHMARK(DecodeGbk)->Unit(benchmark::kMillisecond);

class NoWeb : public Web {
  void FetchAll(const std::vector<Request>& requests, const Taker& take) override {
    for (size_t i = 0; i < requests.size(); ++i) take(i, {});
  }
  std::string BrowserPage(const BrowserTask&) override { return {}; }
};

void ShopReadsItem(benchmark::State& state) {
  const Page page{"https://www.lazada.sg/products/dress-i1-s2.html", PageText()};
  const auto* const site = &FindSite(page.link);
  NoWeb web;
  for (auto _ : state)
    if (site->read(page, web, {true, true, true, true, true, true}).attributes.size() != 1)
      state.SkipWithError("The page wasn't read");
}
BENCHMARK(ShopReadsItem)->Unit(benchmark::kMillisecond);

}  // namespace
