#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QWebEnginePage>
#include <QWebEngineScript>
#include <functional>
#include <string>

#include "app/browser/engine/engine.h"

// The user's stored account of a site, and the way into the site's login form. The name stands in
// the settings, the password in the system's secret store, or nowhere when there is none.
class LoginForm : public QWidget {
 public:
  LoginForm(const std::string& site, BrowserHost& host, QWebEnginePage& page, QLabel& note);

  // Fills in and sends the form when it is there. A wrong password isn't tried a second time.
  void FillOnce();

 private:
  void Fill(const std::function<void()>& no_form);
  void Store();

  const QString site_;
  BrowserHost& host_;
  QWebEnginePage& page_;
  QLabel& note_;
  QLineEdit *name_, *password_;
  bool due_ = false;  // the stored account is still to be sent
};
