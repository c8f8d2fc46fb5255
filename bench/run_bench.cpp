// Whether a long run needs more memory than a short one, and how long its items take.
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <unistd.h>

#include <QEventLoop>
#include <QGuiApplication>
#include <fstream>

#include "app/main_window/run.h"
#include "core/test_folder.h"
#include "shop/sample_shop.h"

namespace {

double Megabytes() {
  malloc_trim(0);
  long all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return static_cast<double>(resident * sysconf(_SC_PAGESIZE)) / (1 << 20);
}

void SaveItems(benchmark::State& state) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  int argc = 0;
  const QGuiApplication application(argc, nullptr);
  auto items = ReadSampleItems(SHOP_FOLDER);
  items.resize(50);  // the same for both, or the long run would also have to learn more shops
  std::vector<std::string> lines;
  for (int i = 0; i < state.range(0); ++i) {
    // What is there isn't saved again, so that each round needs a folder of its own.
    if (i % items.size() == 0) lines.push_back("-------->" + std::to_string(i) + "<--------");
    lines.push_back(items[i % items.size()].link);
  }
  Settings settings;
  settings.pause = 0;
  settings.local_page = settings.record_table = true;
  const auto web = [&](const std::stop_token&) { return std::make_unique<SampleShop>(items); };
  for (auto _ : state) {
    const TestFolder folder;
    settings.save_folder = folder.Path();
    DownloadRun run({lines, settings, web, folder.Path() / "history", folder.Path() / "run"});
    QEventLoop loop;
    QObject::connect(&run, &DownloadRun::Ended, &loop, &QEventLoop::quit);
    run.Start();
    loop.exec();
    state.counters["MB"] = Megabytes();
  }
}
BENCHMARK(SaveItems)->Arg(50)->Arg(1000)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();

}  // namespace
