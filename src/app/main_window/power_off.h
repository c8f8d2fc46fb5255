#pragma once

class QWidget;

// Shuts the computer down after a minute in which the user can still say no.
void PowerOff(QWidget* parent);
