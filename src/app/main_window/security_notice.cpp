#include "app/main_window/security_notice.h"

#include "app/shared/dialog.h"
#include "app/shared/form.h"
#include "ui_security_notice.h"

QWidget* ShowSecurityNotice(QWidget* parent, Settings& settings,
                            const std::filesystem::path& folder) {
  if (auto* open = parent->findChild<QDialog*>("SecurityNotice")) return open;
  const auto [dialog, ui] = NewDialog<Ui::SecurityNotice>(parent);
  dialog->setAttribute(Qt::WA_ShowWithoutActivating);
  ShowSettings(settings, *dialog);
  QObject::connect(ui->close, &QPushButton::clicked, dialog, [dialog, &settings, folder] {
    auto entered = settings;
    TakeSettings(*dialog, entered);
    if (KeepSettings(entered, settings, folder, dialog)) dialog->accept();
  });
  dialog->show();
  return dialog;
}
