// What a user does to a list of 20,000 links. Each should take less than 100 ms.
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QClipboard>

#include "app/shared/url_list.h"

namespace {

constexpr int kLines = 20000;

QString Link(int i) {
  return QString("https://item.taobao.com/item.htm?spm=a1z10.1-c.w4004-123.%1&id=%2")
      .arg(i)
      .arg(600000000000 + i);
}

void Update() { QCoreApplication::processEvents(); }

std::unique_ptr<UrlList> ShownList() {
  if (QCoreApplication::instance() == nullptr) {
    static int argc = 1;
    static char name[] = "bench", *argv[] = {name, nullptr};
    new QApplication(argc, argv);
  }
  auto list = std::make_unique<UrlList>();
  list->resize(700, 500);
  list->show();
  Update();
  return list;
}

// Each link as often.
QString Links(int copies) {
  QStringList links;
  for (int i = 0; i < kLines; ++i) links << Link(i % (kLines / copies));
  return links.join('\n');
}

void Paste(benchmark::State& state) {
  const auto list = ShownList();
  QGuiApplication::clipboard()->setText(Links(1));
  for (auto _ : state) {
    list->paste();
    Update();
    state.PauseTiming();
    list->clear();
    state.ResumeTiming();
  }
}

void Clean(benchmark::State& state) {
  const auto list = ShownList();
  for (auto _ : state) {
    state.PauseTiming();
    list->setPlainText(Links(2));
    Update();
    state.ResumeTiming();
    list->Clean();
    Update();
  }
}

void RemoveFinished(benchmark::State& state) {
  const auto list = ShownList();
  list->setPlainText(Links(1));
  int i = kLines;
  for (auto _ : state) {
    list->Remove(Link(--i));
    Update();
  }
}

// The last of many lines that failed
void MarkFailed(benchmark::State& state) {
  const auto list = ShownList();
  list->setPlainText(Links(1));
  for (int i = 0; i < kLines; ++i) list->MarkFailed(Link(i), "gone");
  int i = 0;
  for (auto _ : state) {
    list->MarkCurrent(Link(++i));
    list->MarkFailed(Link(i), "gone");
    Update();
  }
}

BENCHMARK(Paste)->Unit(benchmark::kMillisecond);
BENCHMARK(Clean)->Unit(benchmark::kMillisecond);
BENCHMARK(RemoveFinished)->Unit(benchmark::kMillisecond)->Iterations(1000);
BENCHMARK(MarkFailed)->Unit(benchmark::kMillisecond)->Iterations(1000);

}  // namespace
