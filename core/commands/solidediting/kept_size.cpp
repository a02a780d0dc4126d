#include "solidediting/private/kept_size.h"

#include "application/messages.h"

bool askSizeAnew(unsigned question, double& size, Signed mayBeNegative)
{
    double given = size;
    const int answer =
        askDistance(ZrString::format(rcCoreMsg(question), size), given, nullptr, {}, {}, mayBeNegative);
    if (answer == UDStatus::Value)
        size = given;
    return answer == UDStatus::Value || answer == UDStatus::Null;
}
