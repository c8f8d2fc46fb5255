#include "albums/relay.h"

#include <curl/curl.h>

#include <memory>
#include <random>

namespace {

// Names this program to the server, which also calls its answer so.
const std::string& Id() {
  static const auto id = [] {
    std::random_device random;
    return std::to_string(random()) + std::to_string(random());
  }();
  return id;
}

bool Send(const std::string& server, const std::string& message) {
  const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> easy(curl_easy_init(),
                                                                 curl_easy_cleanup);
  curl_easy_setopt(easy.get(), CURLOPT_URL, ("http://" + server + ":9683").c_str());
  curl_easy_setopt(easy.get(), CURLOPT_PROXY, "");
  curl_easy_setopt(easy.get(), CURLOPT_CONNECT_ONLY, 1L);
  curl_easy_setopt(easy.get(), CURLOPT_CONNECTTIMEOUT_MS, 900L);  // users who stop wait for it
  curl_easy_setopt(easy.get(), CURLOPT_NOSIGNAL, 1L);
  size_t sent = 0;
  return curl_easy_perform(easy.get()) == CURLE_OK &&
         curl_easy_send(easy.get(), message.data(), message.size(), &sent) == CURLE_OK &&
         sent == message.size();
}

}  // namespace

std::string RelayedPage(const std::string& url, const AlbumServices& services, Web& web) {
  constexpr int kTries = 10;
  constexpr std::chrono::seconds kRest(3);
  if (services.relay.empty()) return {};
  const auto answer = services.relay_answers + Id() + ".txt";
  const auto old = web.Fetch({answer}).body;  // of the album before
  if (!Send(services.relay, Id() + "|||" + url)) return {};
  for (int i = 0; i < kTries; ++i)
    if (auto page = web.Text({.url = answer, .pause = kRest}); !page.empty() && page != old)
      return page;
  return {};
}
