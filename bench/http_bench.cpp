// An item's 60 pictures from a server that takes its time, fetched by us and by the curl command.
// We should be no slower.
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "core/http.h"
#include "core/local_server.h"

namespace {

constexpr int kPictures = 60;
constexpr size_t kSize = 200'000;

class PictureServer : public LocalServer<> {
 public:
  PictureServer() {
    Get("/.*", [](const auto&, auto& response) {
      std::this_thread::sleep_for(std::chrono::milliseconds(50));
      response.set_content(std::string(kSize, 'x'), "image/jpeg");
    });
  }
};

void FetchAll(benchmark::State& state) {
  const PictureServer server;
  std::vector<Request> requests;
  for (int i = 1; i <= kPictures; ++i) requests.push_back({server.Url("/" + std::to_string(i))});
  for (auto _ : state) {
    size_t bytes = 0;
    HttpWeb().FetchAll(requests, [&](size_t, const Response& response) {
      bytes += response.body.size();
      return true;
    });
    if (bytes != kPictures * kSize) state.SkipWithError("pictures are missing");
  }
}

void CurlCommand(benchmark::State& state) {
  const PictureServer server;
  const auto command = "curl --silent --fail --parallel --parallel-max 6 --output /dev/null '" +
                       server.Url("/[1-" + std::to_string(kPictures) + "]") + "' 2>/dev/null";
  for (auto _ : state)
    if (std::system(command.c_str()) != 0) state.SkipWithError("curl failed");
}

BENCHMARK(FetchAll)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(CurlCommand)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
