// Cuts and cleans a page of 5 MB, with what is looked for at its end or not there at all.
#include <benchmark/benchmark.h>

#include "core/encoding.h"
#include "core/html.h"
#include "core/text.h"
#include "filler.h"

namespace {

std::string MakePage() {
  return "<html><title>Lazada 连衣裙</title><body>" + Filler(5'000'000) +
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

}  // namespace
