#pragma once

#include <QObject>
#include <functional>

// Hands over what is copied in any window, and at once what was copied last.
class CopiedTexts : public QObject {
  Q_OBJECT

 public:
  explicit CopiedTexts(std::function<void(const QString& text)> take);

 private:
  Q_SLOT void AskPanel();
  Q_SLOT void Take(const QString& text);

  const std::function<void(const QString&)> take_;
  const bool on_kde_ =
      qEnvironmentVariableIsSet("WAYLAND_DISPLAY") && qEnvironmentVariableIsSet("KDE_FULL_SESSION");
  QString last_;
};
