#include "app/browser/browser_view.h"

#include <unistd.h>

#include <QCoreApplication>
#include <QLoggingCategory>
#include <atomic>
#include <ctime>
#include <future>

#include "app/shared/ask.h"
#include "app/shared/module.h"
#include "core/files.h"

namespace {

constexpr auto kCookieFile = "browser_cookies.txt";
constexpr auto kOwnHint =
    "【内部浏览器】先登录，再下图，可以减少验证。请先访问要下图的网站，再登录！";

bool IsWebAddress(const std::string& url) {
  return url.starts_with("http://") || url.starts_with("https://");
}

struct CookieLine {
  explicit CookieLine(const std::string& line) : fields(QString::fromStdString(line).split('\t')) {}
  // Two cookies with the same domain, path and name can't stand side by side.
  std::string Key() const {
    return (fields.value(0) + '\t' + fields.value(2) + '\t' + fields.value(5)).toStdString();
  }
  bool Expired() const {
    const auto time = fields.value(4).toLongLong();
    return time != 0 && time < std::time(nullptr);
  }
  QStringList fields;
};

}  // namespace

// One worker that waits for a page.
struct BrowserView::Call {
  void Answer(std::string text) {
    if (!answered.test_and_set()) page.set_value(std::move(text));
  }
  std::atomic_flag answered;
  std::promise<std::string> page;
  QPointer<QWidget> window;  // only for the thread of the windows
};

BrowserView::BrowserView(std::filesystem::path folder, Settings& settings, QWidget* parent)
    : folder_(std::move(folder)), settings_(settings), parent_(parent) {
  // Chromium refuses to run its sandbox as root. Later, other threads may read the environment.
  if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
  QObject::connect(qApp, &QCoreApplication::aboutToQuit, &thread_, [this] { end_.request_stop(); });

  std::istringstream file(ReadWholeFile(folder_ / kCookieFile));
  for (std::string line; std::getline(file, line);) KeepCookie(line, !CookieLine(line).Expired());
}

BrowserView::~BrowserView() {
  end_.request_stop();
  const std::unique_lock all_left(callers_);
  if (engine_ == nullptr) return;
  SaveCookies();
  engine_.reset();
}

std::string BrowserView::Page(const BrowserTask& task, std::stop_token stop) {
  if (!IsWebAddress(task.url)) return {};
  const std::shared_lock here(callers_);
  const auto call = std::make_shared<Call>();
  const auto give_up = [&call] { call->Answer({}); };
  const std::stop_callback on_stop(std::move(stop), give_up), on_end(end_.get_token(), give_up);

  QMetaObject::invokeMethod(&thread_, [this, task, call] {
    if (call->answered.test()) return;
    call->window = Show(task, [call](std::string page) { call->Answer(std::move(page)); });
    if (call->window == nullptr) call->Answer({});
  });
  auto page = call->page.get_future().get();
  QMetaObject::invokeMethod(&thread_, [call] { delete call->window; });
  return page;
}

void BrowserView::Open(const std::string& url) {
  if (own_window_ == nullptr)
    own_window_ =
        Show({.url = url, .hint = kOwnHint, .patience = std::chrono::hours(24)}, [](auto) {});
  if (own_window_ == nullptr) return;
  own_window_->raise();
  own_window_->activateWindow();
}

std::vector<std::string> BrowserView::Cookies() {
  const std::lock_guard lock(cookies_mutex_);
  std::vector<std::string> lines;
  for (const auto& [key, line] : cookies_) lines.push_back(line);
  return lines;
}

QWidget* BrowserView::Show(const BrowserTask& task, const std::function<void(std::string)>& done) {
  if (engine_ == nullptr) StartEngine();
  if (engine_ == nullptr) return nullptr;
  return engine_->Open(task, parent_, [this, done](std::string page) {
    SaveCookies();
    done(std::move(page));
  });
}

void BrowserView::StartEngine() {
  if (engine_failed_) return;
  // Qt WebEngine complains that it comes after the application object, but copes.
  auto* log = QLoggingCategory::defaultCategory();
  log->setEnabled(QtWarningMsg, false);
  try {
    const auto start = FromModule<decltype(StartBrowserEngine)>("browser", "StartBrowserEngine");
    engine_.reset(start(*this));
  } catch (const std::runtime_error& error) {
    engine_failed_ = true;  // once is enough
    MessageBox(parent_, QString("内部浏览器打不开：") + error.what(), QMessageBox::Ok)->show();
  }
  log->setEnabled(QtWarningMsg, true);
}

void BrowserView::KeepCookie(const std::string& line, bool valid) {
  const std::lock_guard lock(cookies_mutex_);
  const auto key = CookieLine(line).Key();
  if (valid)
    cookies_[key] = line;
  else
    cookies_.erase(key);
}

void BrowserView::StoreAccount(const std::string& name) {
  settings_.aliexpress_account = name;
  SaveSettings(settings_, folder_);
}

// The engine keeps the cookies too, but encrypted, and it is slow to start.
void BrowserView::SaveCookies() {
  std::string text;
  for (const auto& line : Cookies()) text += line + '\n';
  try {
    WritePrivateFile(folder_ / kCookieFile, text);
  } catch (const std::filesystem::filesystem_error& error) {
    qWarning("%s", error.what());
  }
}
