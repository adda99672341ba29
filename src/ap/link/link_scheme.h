// Which program opens vek-ap:// links. Unless the player says so, the game never takes them from another program, or from another copy that still exists.
#pragma once
#include "platform/scheme_store.h"

enum class SchemeOwner { Unavailable, None, ThisClient, OtherClient, OtherProgram };
const char* LinkScheme_OwnerText(SchemeOwner owner);

enum class SchemeResult { Ok, OtherProgram, NotOurs, BadPath, Undone, ChangedOutside, Failed };
const char* LinkScheme_ResultText(SchemeResult result);

// Parameters of the next three functions. `program`: path of this copy of the game. `force`: also replaces another program or copy. `owner`: receives who opens
// the links afterwards.
SchemeOwner LinkScheme_QueryOwner(SchemeStore& store, const std::string& program);
SchemeResult LinkScheme_Register(SchemeStore& store, const std::string& program, bool force, SchemeOwner& owner);
SchemeResult LinkScheme_Unregister(SchemeStore& store, const std::string& program, SchemeOwner& owner);
void LinkScheme_RegisterAtLaunch();

struct LinkSchemeMenu {
    SchemeOwner owner = SchemeOwner::Unavailable;
    const char* message = nullptr;
    bool showNotice = false;   // true: the connection page says that another program opens room links
    unsigned lastFrame = ~1u;  // last frame in which a page about room links was open
};
extern LinkSchemeMenu g_linkSchemeMenu;
void LinkScheme_RefreshOwner(unsigned frame);   // call every frame while the page with the setting for room links is open
void LinkScheme_RefreshNotice(unsigned frame);  // call every frame while the connection page is open; may set `showNotice`
void LinkScheme_MenuAction();                   // switches room links: this copy stops opening them, or opens them in place of any other program
