#include "app/shared/skin.h"

#include <QApplication>
#include <QPalette>
#include <array>

#include "app/shared/built_in.h"

namespace {

// Sky, celadon, amber, rose, night, paper.
const std::array<Skin, kSkins> kAll = {{
    {0xEDF3FA, 0xFAFCFF, 0xFFFFFF, 0x1D2B3A, 0x5D6E80, 0xD3DFEC, 0x1B67CA, 0x1554A8, 0xFFFFFF},
    {0xEBF3F0, 0xF9FCFB, 0xFFFFFF, 0x1C2E29, 0x587068, 0xD0E0DA, 0x0B7A63, 0x086350, 0xFFFFFF},
    {0xF6F0E7, 0xFDFAF5, 0xFFFFFF, 0x33291C, 0x776854, 0xE6DAC8, 0xAB510E, 0x8C410A, 0xFFFFFF},
    {0xF7EEF1, 0xFDF9FA, 0xFFFFFF, 0x38222B, 0x7C616B, 0xEAD6DD, 0xB83262, 0x982650, 0xFFFFFF},
    {0x1B1E24, 0x23272F, 0x1E2229, 0xDEE3EA, 0x98A2B0, 0x383F4A, 0x6BA4FF, 0x8AB8FF, 0x10151D},
    {0xF3F4F6, 0xFCFCFD, 0xFFFFFF, 0x22262E, 0x666D79, 0xDCDFE5, 0x4450C8, 0x363FA8, 0xFFFFFF},
}};

// Of what can't be used now.
QColor Faint(const Skin& skin) {
  const auto middle = [](int a, int b) { return (a + b) / 2; };
  const auto &a = skin.muted, &b = skin.card;
  return {middle(a.red(), b.red()), middle(a.green(), b.green()), middle(a.blue(), b.blue())};
}

QPalette PaletteOf(const Skin& skin) {
  QPalette palette(skin.text, skin.card, skin.card.lighter(110), skin.line.darker(130), skin.line,
                   skin.text, skin.text, skin.field, skin.window);
  palette.setColor(QPalette::AlternateBase, skin.card);
  palette.setColor(QPalette::Highlight, skin.accent);
  palette.setColor(QPalette::HighlightedText, skin.on_accent);
  palette.setColor(QPalette::PlaceholderText, skin.muted);
  palette.setColor(QPalette::Link, skin.accent);
  palette.setColor(QPalette::ToolTipBase, skin.card);
  palette.setColor(QPalette::ToolTipText, skin.text);
  for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
    palette.setColor(QPalette::Disabled, role, Faint(skin));
  return palette;
}

// The style sheet names the colours like the members above.
QString StyleSheetOf(const Skin& skin) {
  auto sheet = QString::fromUtf8(BuiltIn("skin.qss"));
  const std::pair<const char*, QString> names[] = {
      {"$window;", skin.window.name()},       {"$card;", skin.card.name()},
      {"$field;", skin.field.name()},         {"$text;", skin.text.name()},
      {"$muted;", skin.muted.name()},         {"$line;", skin.line.name()},
      {"$accent;", skin.accent.name()},       {"$strong;", skin.strong.name()},
      {"$on_accent;", skin.on_accent.name()}, {"$faint;", Faint(skin).name()},
  };
  for (const auto& [name, color] : names) sheet.replace(name, color + ";");
  return sheet.replace("$tick", skin.on_accent.lightness() < 128 ? "tick_dark" : "tick");
}

}  // namespace

const Skin& SkinOf(int number) { return kAll.at(static_cast<size_t>(number) - 1); }

void ApplySkin(int number) {
  const auto& skin = SkinOf(number);
  QApplication::setPalette(PaletteOf(skin));
  qApp->setStyleSheet(StyleSheetOf(skin));
}
