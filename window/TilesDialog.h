// How the window, or the sheet of a layout, is divided into viewports, and what each of them shows.
#pragma once

class MainWindow;
class ZrApViewportsDialogParams;

int askTiles(ZrApViewportsDialogParams& question, MainWindow& window);
