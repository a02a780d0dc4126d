// As long as it lives, texts come from the core's own files, whoever called.
#pragma once

#include <memory>

class ZrManageResource
{
public:
    ZrManageResource();
    ~ZrManageResource();
    ZrManageResource(const ZrManageResource&) = delete;
    ZrManageResource& operator=(const ZrManageResource&) = delete;

private:
    struct Previous;
    std::unique_ptr<Previous> m_previous;
};
