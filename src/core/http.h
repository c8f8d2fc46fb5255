#pragma once

#include <memory>
#include <stop_token>

#include "core/browser.h"
#include "core/web.h"

// The real web. One object serves one worker's run: it keeps connections open between requests.
class HttpWeb : public Web {
 public:
  // Without a browser nobody is asked, and pages that need one don't come.
  explicit HttpWeb(std::stop_token stop = {}, Browser* browser = nullptr);
  ~HttpWeb() override;

  void FetchAll(const std::vector<Request>& requests, const Taker& take) override;
  std::string BrowserPage(const BrowserTask& task) override;

  // Forgets all cookies but those of the browser. Called before each item.
  void FreshCookies();

 private:
  struct State;
  std::unique_ptr<State> state_;
};
