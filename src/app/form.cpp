#include "app/form.h"

#include <QMetaProperty>

namespace {

// Calls back with each control, its key, and the property that holds what the user entered.
template <class Visitor>
void ForControls(const QWidget& form, const Visitor& visit) {
  for (auto* control : form.findChildren<QWidget*>()) {
    const auto key = control->property("setting").toString().toStdString();
    if (!key.empty()) visit(*control, key, control->metaObject()->userProperty());
  }
}

}  // namespace

void ShowSettings(const Settings& settings, const QWidget& form) {
  ForControls(form, [&](QWidget& control, const std::string& key, const QMetaProperty& entered) {
    const auto text = QString::fromStdString(ReadSetting(settings, key));
    const bool is_switch = entered.typeId() == QMetaType::Bool;
    entered.write(&control, is_switch ? QVariant(text == "是") : QVariant(text));
  });
}

void TakeSettings(const QWidget& form, Settings& settings) {
  ForControls(form, [&](QWidget& control, const std::string& key, const QMetaProperty& entered) {
    const auto value = entered.read(&control);
    const bool is_switch = entered.typeId() == QMetaType::Bool;
    const auto text = is_switch ? QString(value.toBool() ? "是" : "否") : value.toString();
    WriteSetting(settings, key, text.toStdString());
  });
}

void WatchSettings(const QWidget& form, QObject* receiver, const char* slot) {
  const auto* type = receiver->metaObject();
  const auto method = type->method(type->indexOfMethod(slot));
  ForControls(form, [&](QWidget& control, const std::string&, const QMetaProperty& entered) {
    QObject::connect(&control, entered.notifySignal(), receiver, method);
  });
}
