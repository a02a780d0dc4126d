// Whether plots are made, and where.
#pragma once

enum class ProcessPlotState : int { NotPlotting = 0, Foreground = 1, Background = 2 };

ProcessPlotState zrplProcessPlotState();
