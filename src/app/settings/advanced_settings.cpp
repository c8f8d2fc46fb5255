#include "app/settings/advanced_settings.h"

#include <QDesktopServices>
#include <QRegularExpression>
#include <QUrl>

#include "app/shared/ask.h"
#include "app/shared/form.h"
#include "app/shared/links.h"
#include "app/shared/text.h"
#include "core/encoding.h"
#include "core/files.h"
#include "item/names.h"
#include "ui_advanced_settings.h"

namespace {

// Prefix and suffix are short: six 汉字, or twice as many letters.
void LimitText(QLineEdit* box) {
  constexpr size_t kLength = 12;
  QObject::connect(box, &QLineEdit::textChanged, box, [box](const QString& text) {
    const auto cut = Text(CutToGbkLength(text.toStdString(), kLength));
    if (cut != text) box->setText(cut);
  });
  QObject::connect(box, &QLineEdit::editingFinished, box,
                   [box] { box->setText(Text(SafeFileName(box->text().toStdString()))); });
}

}  // namespace

AdvancedSettings::AdvancedSettings(Settings& settings, std::filesystem::path folder,
                                   QWidget* parent)
    : QDialog(parent),
      settings_(settings),
      folder_(std::move(folder)),
      ui_(std::make_unique<Ui::AdvancedSettings>()) {
  ui_->setupUi(this);
  ConnectFolderTitle();
  ConnectPictureTitle();
  connect(ui_->listing, &QRadioButton::toggled, ui_->one_folder, [this](bool on) {
    if (on) ui_->one_folder->setChecked(true);
    ui_->one_folder->setDisabled(on);
  });
  connect(ui_->show_history, &QPushButton::clicked, this, &AdvancedSettings::ShowHistory);

  ShowSettings(settings_, *this);
  if (settings_.folder_template.empty())
    ui_->folder_template->setText("商品ID或日期_Corvalo_商品标题");  // what it then means
  ui_->has_prefix->setChecked(!settings_.folder_prefix.empty());
  ui_->has_suffix->setChecked(!settings_.folder_suffix.empty());
  ui_->folder_in_names->setChecked(ui_->title_folder->isChecked());
  TickWords();
  ShowNames();
  WatchSettings(*this, this, "ShowNames()");
}

AdvancedSettings::~AdvancedSettings() = default;

void AdvancedSettings::ConnectFolderTitle() {
  for (auto* box : {ui_->folder_prefix, ui_->folder_suffix}) LimitText(box);
  for (auto* box : {ui_->has_prefix, ui_->has_suffix})
    connect(box, &QCheckBox::toggled, this, &AdvancedSettings::ShowNames);
  for (const auto* word : ui_->folder_title->findChildren<QCheckBox*>(QRegularExpression("^word_")))
    connect(word, &QCheckBox::clicked, this, [this, word](bool in) { PutWord(word->text(), in); });
  connect(ui_->folder_template, &QLineEdit::textChanged, this, &AdvancedSettings::TickWords);
  connect(ui_->separator, &QPushButton::clicked, this, [this] {
    auto text = ui_->folder_template->text() + "_";
    text.replace(QRegularExpression("__+"), "_");
    ui_->folder_template->setText(text.startsWith('_') ? text.mid(1) : text);
  });
}

void AdvancedSettings::ConnectPictureTitle() {
  connect(ui_->title_folder, &QRadioButton::toggled, ui_->folder_in_names, &QCheckBox::setChecked);
  connect(ui_->folder_in_names, &QCheckBox::clicked, this,
          [this](bool on) { (on ? ui_->title_folder : ui_->title_kind)->setChecked(true); });
}

void AdvancedSettings::TickWords() {
  for (auto* word : ui_->folder_title->findChildren<QCheckBox*>(QRegularExpression("^word_")))
    word->setChecked(ui_->folder_template->text().contains(word->text()));
}

void AdvancedSettings::PutWord(const QString& word, bool in) {
  auto text = ui_->folder_template->text();
  if (!in) {
    text.remove(word + "_").remove(word);
  } else if (!text.contains(word)) {
    text += word;
  }
  ui_->folder_template->setText(text);
}

Settings AdvancedSettings::Entered() const {
  auto settings = settings_;
  TakeSettings(*this, settings);
  if (!ui_->has_prefix->isChecked()) settings.folder_prefix.clear();
  if (!ui_->has_suffix->isChecked()) settings.folder_suffix.clear();
  return settings;
}

// As an item gets them whose values are called like the words that stand for them.
void AdvancedSettings::ShowNames() {
  static constexpr Site kAnyShop{.styled_names = true};
  const auto settings = Entered();
  Item item;
  item.id = "商品ID或日期";
  item.title = "商品标题";
  item.code = "货号";
  item.model = "商品编码";
  const Names names(settings, kAnyShop, Job(), item);
  ui_->folder_preview->setText(Text(names.Folder()));
  QStringList pictures;
  for (int i = 0; i < 3; ++i) pictures += Text(names.Picture(Kind::kMain, {i, i}, "", ""));
  ui_->picture_preview->setText(pictures.join("、") + " ……");
}

void AdvancedSettings::ShowHistory() {
  const auto file = folder_ / kHistoryFile;
  if (!exists(file)) return Tell(this, "暂无历史下图记录可查询的！");
  QDesktopServices::openUrl(QUrl::fromLocalFile(Text(file.native())));
}

void AdvancedSettings::accept() {
  if (!KeepSettings(Entered(), settings_, folder_, this)) return;
  QDialog::accept();
  auto* box = MessageBox(parentWidget(), "保存设置成功！", QMessageBox::Ok);
  box->setWindowTitle("恭喜您：");
  box->open();
}
