#include "albums/relay.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <future>

#include "core/text.h"

namespace {

// Takes one message. Its port is given, so each process that tests has an address of its own.
class Relay {
 public:
  Relay()
      : host_("127.9." + std::to_string(getpid() / 250 % 250 + 1) + "." +
              std::to_string(getpid() % 250 + 1)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(9683);
    inet_pton(AF_INET, host_.c_str(), &address.sin_addr);
    const int reuse = 1;
    setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &reuse, sizeof reuse);
    EXPECT_EQ(bind(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    listen(socket_, 1);
  }
  ~Relay() { close(socket_); }
  Relay(const Relay&) = delete;
  Relay& operator=(const Relay&) = delete;

  const std::string& Host() const { return host_; }
  std::string Message() const {
    const int connection = accept(socket_, nullptr, nullptr);
    char text[1000];
    const auto size = read(connection, text, sizeof text);
    close(connection);
    return {text, static_cast<size_t>(std::max<ssize_t>(0, size))};
  }

 private:
  const std::string host_;
  const int socket_ = socket(AF_INET, SOCK_STREAM, 0);
};

struct Answers : Web {
  void FetchAll(const std::vector<Request>& requests, const Taker& take) override {
    asked = requests[0].url;
    take(0, {.status = 200, .body = ++times < 4 ? "that of the album before" : "new"});
  }
  std::string BrowserPage(const BrowserTask&) override { return {}; }
  std::string asked;
  int times = 0;
};

TEST(Relay, WaitsForTheAnswerToItsOwnQuestion) {
  const Relay relay;
  Answers web;
  auto message = std::async(std::launch::async, [&] { return relay.Message(); });
  EXPECT_EQ(
      RelayedPage("https://a.cn/x", {.relay = relay.Host(), .relay_answers = "https://r.cn/"}, web),
      "new");
  const auto sent = message.get(), id = Before(sent, "|||");
  EXPECT_EQ(sent, id + "|||https://a.cn/x");
  EXPECT_EQ(web.asked, "https://r.cn/" + id + ".txt");
}

TEST(Relay, AsksNothingWithoutAServer) {
  Answers web;
  EXPECT_EQ(RelayedPage("https://a.cn/x", {}, web), "");
  EXPECT_EQ(web.times, 0);
}

}  // namespace
