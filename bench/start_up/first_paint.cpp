// Linked to a program, this ends it when its first window is painted and answers to input, and
// prints how much memory it takes.
#include <QCoreApplication>
#include <QEvent>
#include <QTimer>
#include <QWidget>
#include <cstdio>
#include <fstream>
#include <string>

namespace {

class FirstPaint : public QObject {
 public:
  using QObject::QObject;

  bool eventFilter(QObject* object, QEvent* event) override {
    const auto* window = qobject_cast<QWidget*>(object);
    if (event->type() == QEvent::Paint && window != nullptr && window->isWindow()) {
      qApp->removeEventFilter(this);
      QTimer::singleShot(0, [] {
        std::string word;
        std::ifstream status("/proc/self/status");
        while (status >> word && word != "VmRSS:") {
        }
        status >> word;
        std::puts(word.c_str());
        std::fflush(stdout);
        std::_Exit(0);
      });
    }
    return false;
  }
};

void Watch() { qApp->installEventFilter(new FirstPaint(qApp)); }

}  // namespace

Q_COREAPP_STARTUP_FUNCTION(Watch)
