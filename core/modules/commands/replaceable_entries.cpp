#include "modules/commands/replaceable_entries.h"

#include "modules/prompts/old_prompts.h"
#include "scripting/application_files.h"
#include "scripting/application_input.h"
#include "variables/conversions.h"

NumberToText gpRToS = zrdbRToS;
NumberToText gpAngToS = zrdbAngToS;
NumberToText gpRawAngToS = zrdbRawAngToS;
NamedText gpFindFile = zredFindFile;
NamedText gpFindTrusted = zredFindTrustedFile;
NamedText gpGetEnv = zredGetEnv;
NamedText gpGetCfg = zredGetCfg;
NamedText gpGetKword = zredGetKword;
int (*gpGetCName)(const wchar_t*, wchar_t**) = zredGetCName;
int (*gpGetInput)(wchar_t*, std::size_t) = zredGetInput;
int (*gpGetString)(int, const wchar_t*, wchar_t*, std::size_t) = zredGetString;
int (*gpGetInt)(const wchar_t*, int*) = zredGetShort;
