#include "app/shared/form.h"

#include <QMetaProperty>

#include "app/shared/ask.h"
#include "app/shared/text.h"
#include "core/files.h"

namespace {

// Calls back with each control, its key, and the property that holds what the user entered.
template <class Visitor>
void ForControls(const QWidget& form, const Visitor& visit) {
  for (auto* control : form.findChildren<QWidget*>()) {
    const auto key = control->property("setting").toString().toStdString();
    if (!key.empty()) visit(*control, key, control->metaObject()->userProperty());
  }
}

// How a switch or a list stands in the file: its first entry, or off, first.
QStringList Words(const QWidget& control, const QMetaProperty& entered) {
  const auto own = control.property("words").toStringList();
  return own.isEmpty() && entered.typeId() == QMetaType::Bool ? QStringList{"否", "是"} : own;
}

// The number of one of its words
const char* Choice(const QMetaProperty& entered) {
  return entered.typeId() == QMetaType::Bool ? entered.name() : "currentIndex";
}

}  // namespace

void ShowSettings(const Settings& settings, const QWidget& form) {
  ForControls(form, [&](QWidget& control, const std::string& key, const QMetaProperty& entered) {
    const auto text = Text(ReadSetting(settings, key));
    const auto words = Words(control, entered);
    if (words.isEmpty()) {
      entered.write(&control, text);
    } else {
      control.setProperty(Choice(entered), static_cast<int>(words.indexOf(text)));
    }
  });
}

void TakeSettings(const QWidget& form, Settings& settings) {
  ForControls(form, [&](QWidget& control, const std::string& key, const QMetaProperty& entered) {
    const auto words = Words(control, entered);
    const auto text = words.isEmpty() ? entered.read(&control).toString()
                                      : words.value(control.property(Choice(entered)).toInt());
    WriteSetting(settings, key, text.toStdString());
  });
}

bool KeepSettings(const Settings& entered, Settings& settings, const std::filesystem::path& folder,
                  QWidget* window) {
  try {
    SaveSettings(entered, folder);
  } catch (const std::filesystem::filesystem_error& error) {
    Tell(window, Text(NotWritten(error)));
    return false;
  }
  settings = entered;
  return true;
}

void WatchSettings(const QWidget& form, QObject* receiver, const char* slot) {
  const auto* type = receiver->metaObject();
  const auto method = type->method(type->indexOfMethod(slot));
  ForControls(form, [&](QWidget& control, const std::string&, const QMetaProperty& entered) {
    QObject::connect(&control, entered.notifySignal(), receiver, method);
  });
}
