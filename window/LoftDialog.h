// How LOFT joins its sections. The drawing shows each change at once.
#pragma once

class MainWindow;
class ZrApLoftSettingsDialogParams;

int askLoftSettings(ZrApLoftSettingsDialogParams& question, MainWindow& window);
