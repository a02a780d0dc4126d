// The steps that bring the core up, each with what takes it down again.
#pragma once

#include <vector>

class ZrApAppImp;

struct StartupStep;

class StartupSteps
{
public:
    bool start(ZrApAppImp& application); // false: a step failed, and those after it were left out
    void stop(ZrApAppImp& application);  // what was started, and nothing else

private:
    std::vector<const StartupStep*> m_started;
};

void checkScreen(); // warns of one that is too small
