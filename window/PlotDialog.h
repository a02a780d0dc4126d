// What is plotted, on which device and paper, and how large.
#pragma once

class MainWindow;
class ZrApPlotDialogParams;

int askPlot(ZrApPlotDialogParams& question, MainWindow& window); // ZrApHostDialogParams::Answer
