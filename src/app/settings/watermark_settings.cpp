#include "app/settings/watermark_settings.h"

#include <QFileDialog>

#include "app/shared/form.h"
#include "ui_watermark_settings.h"

namespace {

// The boxes of one mark take the place where the mouse has put it.
void Move(QPoint offsets, QComboBox* side, QSpinBox* x, QComboBox* edge, QSpinBox* y) {
  side->setCurrentText("左边");
  edge->setCurrentText("顶边");
  x->setValue(offsets.x());
  y->setValue(offsets.y());
}

// The preview shows such a mark, too.
bool IsOnNoPicture(const Watermark& mark) {
  const bool text = mark.text_on_main || mark.text_on_attributes || mark.text_on_description;
  const bool picture =
      mark.picture_on_main || mark.picture_on_attributes || mark.picture_on_description;
  return (mark.text && !text) || (mark.picture && !picture);
}

}  // namespace

WatermarkSettings::WatermarkSettings(Settings& settings, std::filesystem::path folder,
                                     QWidget* parent)
    : QDialog(parent),
      settings_(settings),
      folder_(std::move(folder)),
      ui_(std::make_unique<Ui::WatermarkSettings>()) {
  ui_->setupUi(this);
  // Qt takes fonts with all signs of East Asia for Korean ones.
  ui_->font->setSampleTextForSystem(QFontDatabase::Korean, "中文字体");
  ShowSettings(settings_, *this);
  const auto& mark = settings_.watermark;
  if (mark.font.empty()) ui_->font->setCurrentText(font().family());
  if (mark.width == 0 || mark.height == 0) ShowOwnSize();
  ShowMarks();
  WatchSettings(*this, this, "ShowMarks()");

  connect(ui_->file, &QLineEdit::textChanged, this, &WatermarkSettings::ShowOwnSize);
  connect(ui_->choose, &QPushButton::clicked, this, [this] {
    const auto file =
        QFileDialog::getOpenFileName(this, "选择水印文件", ui_->file->text(),
                                     "图片文件 (*.jpg *.jpeg *.bmp *.png *.gif *.webp)");
    if (!file.isEmpty()) ui_->file->setText(file);
  });
  connect(ui_->preview, &WatermarkPreview::TextMoved, this, [this](QPoint offsets) {
    Move(offsets, ui_->text_side, ui_->text_x, ui_->text_edge, ui_->text_y);
  });
  connect(ui_->preview, &WatermarkPreview::StampMoved, this, [this](QPoint offsets) {
    Move(offsets, ui_->picture_side, ui_->picture_x, ui_->picture_edge, ui_->picture_y);
  });
}

WatermarkSettings::~WatermarkSettings() = default;

Settings WatermarkSettings::Entered() const {
  auto settings = settings_;
  TakeSettings(*this, settings);
  return settings;
}

void WatermarkSettings::ShowMarks() {
  const auto mark = Entered().watermark;
  ui_->preview->Show(mark);
  if (mark.picture && ui_->preview->StampIsMissing()) {
    ui_->hint->setText("水印图片不存在，请重新设置！");
  } else if (IsOnNoPicture(mark)) {
    ui_->hint->setText("请勾选要加水印的图片：主图、属性图或描述图！");
  } else {
    ui_->hint->setText("（保存设置后先下载一个商品调试效果）");
  }
}

void WatermarkSettings::accept() {
  if (KeepSettings(Entered(), settings_, folder_, this)) QDialog::accept();
}

// Of the picture in its file.
void WatermarkSettings::ShowOwnSize() {
  const auto size = Stamp({.file = ui_->file->text().toStdString()}).size();
  if (size.isEmpty()) return;
  ui_->stamp_width->setValue(size.width());
  ui_->stamp_height->setValue(size.height());
}
