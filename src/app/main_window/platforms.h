#pragma once

class QWidget;

// Lists the shops whose items can be downloaded.
void ShowPlatforms(QWidget* parent);
