// Which program opens vek-ap:// links for this user. The game takes the scheme when nobody has it; from another program only when the player says so.
#pragma once
#include "platform/scheme_store.h"

enum class SchemeOwner { Unavailable, None, ThisClient, OtherClient, OtherProgram };
const char* LinkScheme_OwnerText(SchemeOwner owner);

enum class SchemeResult { Ok, OtherProgram, NotOurs, BadPath, Undone, ChangedOutside, Failed };
const char* LinkScheme_ResultText(SchemeResult result);

// `program` is the path of this copy. Whatever can't be finished and checked is undone.
SchemeOwner LinkScheme_QueryOwner(SchemeStore& store, const std::string& program);
SchemeResult LinkScheme_Register(SchemeStore& store, const std::string& program, bool force, SchemeOwner& owner);
SchemeResult LinkScheme_Unregister(SchemeStore& store, const std::string& program, SchemeOwner& owner);
void LinkScheme_RegisterAtLaunch();

struct LinkSchemeMenu {  // what the options screen shows
    SchemeOwner owner = SchemeOwner::Unavailable;
    const char* message = nullptr;
    bool showNotice = false;   // once, that another program opens the links
    unsigned lastFrame = ~1u;  // long ago
};
extern LinkSchemeMenu g_linkSchemeMenu;
void LinkScheme_RefreshOwner(unsigned frame);   // once a frame while its page is open
void LinkScheme_RefreshNotice(unsigned frame);  // the same, with the notice
void LinkScheme_MenuAction();                   // takes the scheme, or gives it up
