// A web server on this machine, for as long as it lives. Handlers are set before the first request.
#pragma once

#include <httplib.h>

#include <cstdlib>
#include <string>
#include <thread>

template <class Server = httplib::Server>
class LocalServer : public Server {
 public:
  template <class... Arguments>
  explicit LocalServer(Arguments... arguments) : Server(arguments...) {
    setenv("no_proxy", "*", 1);
    this->set_keep_alive_timeout(1);
    this->set_tcp_nodelay(true);
    port_ = this->bind_to_any_port("127.0.0.1");
    thread_ = std::jthread([this] { this->listen_after_bind(); });
  }
  ~LocalServer() override {
    while (!this->is_running()) std::this_thread::yield();
    this->stop();
  }

  std::string Url(const std::string& path, const std::string& host = "http://127.0.0.1") const {
    return host + ":" + std::to_string(port_) + path;
  }

 private:
  int port_;
  std::jthread thread_;
};
