#include "app/settings/review_settings.h"

#include <QDesktopServices>
#include <QUrl>

#include "app/shared/dialog.h"
#include "app/shared/form.h"
#include "app/shared/text.h"
#include "ui_review_settings.h"

namespace {

std::string Entered(const QPlainTextEdit& box) { return box.toPlainText().trimmed().toStdString(); }

std::string EnteredLines(const QPlainTextEdit& box) {
  auto lines = box.toPlainText().split('\n', Qt::SkipEmptyParts);
  lines.removeDuplicates();
  return lines.join('\n').trimmed().toStdString();
}

}  // namespace

void EditReviewSettings(QWidget* parent, Settings& settings, const std::filesystem::path& folder) {
  const auto [dialog, ui] = NewDialog<Ui::ReviewSettings>(parent);
  ShowSettings(settings, *dialog);
  ui->excluded_words->setPlainText(Text(settings.excluded_words));
  ui->cookies->setPlainText(Text(settings.review_cookies));

  // Whoever brings a log-in passes the checks, and nobody else.
  const auto show_checks = [ui] { ui->ignore_checks->setChecked(!Entered(*ui->cookies).empty()); };
  QObject::connect(ui->cookies, &QPlainTextEdit::textChanged, dialog, show_checks);
  show_checks();

  ui->help->setHidden(settings.cookie_help_page.empty());
  QObject::connect(ui->help, &QPushButton::clicked, dialog, [&settings] {
    QDesktopServices::openUrl(QUrl(Text(settings.cookie_help_page)));
  });
  QObject::connect(ui->save, &QPushButton::clicked, dialog, [ui, dialog, &settings, folder] {
    auto entered = settings;
    TakeSettings(*dialog, entered);
    entered.excluded_words = EnteredLines(*ui->excluded_words);
    entered.review_cookies = Entered(*ui->cookies);
    if (KeepSettings(entered, settings, folder, dialog)) dialog->accept();
  });
  dialog->open();
}
