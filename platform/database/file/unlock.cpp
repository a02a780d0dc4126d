// Opens drawings that are protected by a password.
#include <vector>

#include "database/drawing_files.h"
#include "database/file/source.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "runtime/utf8.h"

namespace zr
{
namespace
{

// Those that opened a drawing while the program runs: references often have the same. The last one is the
// newest.
class KnownPasswords
{
public:
    ~KnownPasswords()
    {
        for (std::string& password : m_passwords)
            wipe(password);
    }

    bool open(DrawingFile& file) const
    {
        for (auto password = m_passwords.rbegin(); password != m_passwords.rend(); ++password)
            if (file.unlock(*password))
                return true;
        return false;
    }

    void add(const std::string& password)
    {
        constexpr std::size_t most = 4; // each costs time to try
        if (m_passwords.size() == most) {
            wipe(m_passwords.front());
            m_passwords.erase(m_passwords.begin());
        }
        m_passwords.push_back(password);
    }

private:
    std::vector<std::string> m_passwords;
};

KnownPasswords known;
std::shared_ptr<const EncryptionKey> ownSecret; // see ZrDbOpensOwnFiles

bool opens(DrawingFile& file, const ZrString& typed)
{
    std::string password = toUtf8(typed);
    const bool isRight = file.unlock(password);
    if (isRight)
        known.add(password);
    wipe(password);
    return isRight;
}

} // namespace

Zorv::ErrorStatus unlock(DrawingFile& file, const wchar_t* password)
{
    constexpr int tries = 3;
    if (file.secret() || file.unlock(ownSecret) || (password && *password && opens(file, password)))
        return Zorv::eOk;
    ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    if (known.open(file)) {
        host->usedPasswordFromCacheMsg(file.path());
        return Zorv::eOk;
    }
    for (int i = 0; i < tries; ++i) {
        ZrString typed;
        const int options = i ? ZrDbHostApplicationServices::kWrongBefore : 0;
        if (!host->getPassword(file.path(), options, typed))
            break;
        if (opens(file, typed))
            return Zorv::eOk;
    }
    return Zorv::ePasswordNeeded;
}

} // namespace zr

ZrDbOpensOwnFiles::ZrDbOpensOwnFiles(const ZrDbDatabase* drawing)
{
    zr::ownSecret = drawing->imp()->source().secret;
}

ZrDbOpensOwnFiles::~ZrDbOpensOwnFiles()
{
    zr::ownSecret = nullptr;
}
