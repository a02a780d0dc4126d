// How numbers and bytes stand in the configuration file: so that people can read and change them, and nothing
// is lost.
#pragma once

#include "settings/key_store.h"

ZrString textOfValue(const ConfigurationData& data);
// Of the type of `like`. False: the text stands for no such value, and `data` stays.
bool valueFromText(const ZrString& text, const ConfigurationData& like, ConfigurationData& data);
