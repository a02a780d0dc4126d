// What a question for the user answers to the code that asked.
#pragma once

namespace Zorv
{

enum PromptStatus : int {
    eNone = 5000, // Enter without a value
    eModeless = 5027,
    eNormal = 5100,
    eError = -5001,
    eCancel = -5002,
    eRejected = -5003,
    eFailure = -5004,
    eKeyword = -5005
};

} // namespace Zorv
