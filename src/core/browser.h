#pragma once

#include <stop_token>
#include <string>
#include <vector>

#include "core/web.h"

// The browser with the user's log-ins, as workers see it. The app has the real one.
class Browser {
 public:
  virtual ~Browser() = default;
  // Opens the page and waits for it. Nothing: closed too early, stopped, or out of time.
  virtual std::string Page(const BrowserTask& task, std::stop_token stop) = 0;
  // Closes the window that a list left open for the next page with the same stop.
  virtual void EndList(const std::stop_token& /*stop*/) {}
  // Each as a line of a Netscape cookie file, as libcurl takes them.
  virtual std::vector<std::string> Cookies() = 0;
  virtual void ForgetCookies(const std::string& /*site*/) {}
};
