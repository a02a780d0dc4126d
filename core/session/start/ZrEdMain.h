// Brings the editor up and takes it down: its runtime classes and the objects that others find by name.
#pragma once

#include <memory>

class ZrEdImpCommandStack;
class ZrEdImpService;

class ZrEdMain
{
public:
    ZrEdMain();
    ~ZrEdMain();
    ZrEdMain(const ZrEdMain&) = delete;
    ZrEdMain& operator=(const ZrEdMain&) = delete;

    void initZrEd();
    void killZrEd(); // harmless when nothing was started

private:
    std::unique_ptr<ZrEdImpCommandStack> m_commands;
    std::unique_ptr<ZrEdImpService> m_services;
};

void initializeZrRxDll(); // starts the runtime, which asks the editor about modules and their programs
