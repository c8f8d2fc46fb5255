#include "app/shared/copied_texts.h"

#include <QClipboard>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QGuiApplication>

namespace {

constexpr auto kPanel = "org.kde.klipper", kPath = "/klipper", kCalls = "org.kde.klipper.klipper";

}  // namespace

// On Wayland, KDE only lets the program in front look at the clipboard, but its panel tells.
CopiedTexts::CopiedTexts(std::function<void(const QString& text)> take) : take_(std::move(take)) {
  const auto* clipboard = QGuiApplication::clipboard();
  connect(clipboard, &QClipboard::dataChanged, this, [=, this] { Take(clipboard->text()); });
  if (on_kde_)
    QDBusConnection::sessionBus().connect(kPanel, kPath, kCalls, "clipboardHistoryUpdated", this,
                                          SLOT(AskPanel()));
  Take(clipboard->text());
}

void CopiedTexts::AskPanel() {
  const auto call = QDBusMessage::createMethodCall(kPanel, kPath, kCalls, "getClipboardContents");
  QDBusConnection::sessionBus().callWithCallback(call, this, SLOT(Take(QString)));
}

// KDE tells a program that gets to the front the last text again.
void CopiedTexts::Take(const QString& text) {
  if (text.isEmpty() || (on_kde_ && text == last_)) return;
  last_ = text;
  take_(text);
}
