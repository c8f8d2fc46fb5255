// From the start of a process to a window that answers: an empty one beside the program's.
#include <benchmark/benchmark.h>

#include <cstdio>
#include <filesystem>
#include <string>

namespace {

void Start(benchmark::State& state, const std::string& program) {
  const auto path = std::filesystem::read_symlink("/proc/self/exe").parent_path() / program;
  int kilobytes = 0;
  for (auto _ : state) {
    auto* output = popen(("exec " + path.string()).c_str(), "r");
    if (std::fscanf(output, "%d", &kilobytes) != 1) state.SkipWithError("no window");
    pclose(output);
  }
  state.counters["MB"] = kilobytes / 1024.0;
}

BENCHMARK_CAPTURE(Start, EmptyWindow, "start_up_empty")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Start, Corvalo, "start_up_corvalo")->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
