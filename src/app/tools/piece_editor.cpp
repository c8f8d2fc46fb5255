#include "app/tools/piece_editor.h"

#include "app/shared/dialog.h"
#include "app/shared/text.h"
#include "ui_piece_editor.h"

void EditPiece(QWidget* parent, const Piece& piece, std::function<void(const Piece&)> then) {
  const auto [dialog, ui] = NewDialog<Ui::PieceEditor>(parent);
  dialog->setWindowTitle(dialog->windowTitle().arg(Text(piece.file)));
  ui->piece_width->setValue(piece.width);
  ui->piece_height->setValue(piece.height);
  ui->left->setValue(piece.left);
  ui->top->setValue(piece.top);

  const auto entered = [ui, file = piece.file] {
    return Piece{file, ui->piece_width->value(), ui->piece_height->value(), ui->left->value(),
                 ui->top->value()};
  };
  const auto show = [ui, entered] {
    auto shown = entered();
    for (int* side : {&shown.width, &shown.height, &shown.left, &shown.top})
      *side = *side * ui->scale->value() / 100;
    ui->preview->Show({shown.left + shown.width, shown.top + shown.height}, {shown});
  };
  show();
  for (auto* box : dialog->findChildren<QSpinBox*>())
    QObject::connect(box, &QSpinBox::valueChanged, dialog, show);
  QObject::connect(ui->show, &QPushButton::clicked, ui->preview, &CanvasView::ReadAgain);
  QObject::connect(dialog, &QDialog::accepted, parent,
                   [entered, then = std::move(then)] { then(entered()); });
  dialog->open();
}
