/*
 * Answers with one fixed state, that no plot is running.
 */
#include "plotting/ZrPlPlotEngine.h"

ProcessPlotState zrplProcessPlotState()
{
    return ProcessPlotState::NotPlotting;
}
