/*
 * Reports the steps of a long task to the progress bar of the application. The limit is handed to
 * the bar by start(), so set it before; then comes one meterProgress() for each step, and stop()
 * at the end. Without a bar the calls show nothing.
 */
#include "hostui/ProgressMeter.h"

#include "application/heart_beat.h"
#include "application/ZrApAppImp.h"
#include "hostui/small_services.h"

namespace
{
// Null when there is no bar, or somebody else than the main thread asks for it.
IZrApProgressIndicator* indicator()
{
    const ZrApAppImp* application = ZrApAppImp::theApp();
    return application->isMainThread() ? application->getProgressIndicatorHost() : nullptr;
}
} // namespace

void ProgressMeter::start(const wchar_t* label)
{
    m_position = 0;
    if (IZrApProgressIndicator* bar = indicator())
        bar->setupProgress(label, 0, m_limit, false);
}

void ProgressMeter::stop()
{
    if (IZrApProgressIndicator* bar = indicator())
        bar->endProgress();
}

void ProgressMeter::meterProgress()
{
    IZrApProgressIndicator* bar = indicator();
    // With a limit of 3 a fourth step is ignored, so the bar isn't sent past its end.
    if (!bar || m_position >= m_limit)
        return;
    ZrApHeart::sendBeat();
    bar->progress(++m_position);
}

void ProgressMeter::setLimit(int steps)
{
    // Zero or less keeps the limit that was set before.
    if (steps > 0)
        m_limit = steps;
}
