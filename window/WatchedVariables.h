// Which system variables the program watches for the user, and what they should be.
#pragma once

class MainWindow;
class ZrApResetSysvarMonitorDialogParams;

int askWatchedVariables(ZrApResetSysvarMonitorDialogParams& question, MainWindow& window);
