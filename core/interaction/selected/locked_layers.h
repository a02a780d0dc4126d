#pragma once

class ZrDbEntity;

bool isOnLockedLayer(const ZrDbEntity& entity); // nobody may change it, so nothing invites to that
