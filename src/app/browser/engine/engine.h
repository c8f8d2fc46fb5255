// Between the program and the module that holds the web engine. The engine takes a tenth of a
// second and 85 MB, so it is loaded when the first page is wanted.
#pragma once

#include <QWidget>
#include <functional>
#include <string>

#include "core/web.h"

class BrowserEngine {
 public:
  virtual ~BrowserEngine() = default;
  // `done` gets the page, or nothing. It isn't called when the window is deleted before.
  // With a `window` that a list has left open, the page is shown there.
  virtual QWidget* Open(const BrowserTask& task, std::function<void(std::string)> done,
                        QWidget* window) = 0;
  virtual void ForgetCookies(const std::vector<std::string>& lines) = 0;
};

// What the engine asks of the program.
class BrowserHost {
 public:
  virtual ~BrowserHost() = default;
  // Each cookie that comes or goes, as a line of a Netscape cookie file.
  virtual void KeepCookie(const std::string& line, bool valid) = 0;
  virtual bool KeepsCache() = 0;                           // when the program ends
  virtual std::string Account() = 0;                       // the name of the stored one
  virtual void StoreAccount(const std::string& name) = 0;  // throws filesystem_error
};

// The module's only entry.
extern "C" BrowserEngine* StartBrowserEngine(BrowserHost& host);
