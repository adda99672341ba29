/*
 * Enters this program in a SchemeStore as the one that opens room links, and takes it out again.
 * Both work on snapshots: the present state is read and compared with the wanted one, and after
 * writing the store is read again. If the outcome is not acceptable, the former state is put back.
 * The owner of the links is worked out from the stored keys, marker and command. At launch the
 * program registers itself unless the player declined, while the menu action switches the
 * registration on or off and stores that choice.
 */
#include "ap/link/link_scheme.h"

#include "ap/link/room_link.h"
#include "core/files.h"
#include "core/log.h"
#include "core/text.h"
#include <algorithm>
#include <array>

LinkSchemeMenu g_linkSchemeMenu;

static constexpr const char* Marker = "VekApClient";  // name of a value by which this program recognises its own registrations for room links
static constexpr std::size_t LongestProgram = 2048;

template <std::size_t size> static const char* textOf(const char* const (&texts)[size], int code, const char* other) {
    return code >= 0 && code < static_cast<int>(size) ? texts[code] : other;
}

const char* LinkScheme_OwnerText(SchemeOwner owner) {
    static constexpr const char* Texts[] = {"unavailable", "not set up", "this client", "another client", "another program"};
    return textOf(Texts, static_cast<int>(owner), "unavailable");
}

const char* LinkScheme_ResultText(SchemeResult result) {
    static constexpr const char* Texts[] = {
        "ok",
        "another program handles room links; left as it is",
        "room links belong to another program or client; left as they are",
        "this client's folder path cannot be registered for room links",
        "room link registration failed and was undone",
        "the room link handler was changed outside this client; left as it is",
    };
    return textOf(Texts, static_cast<int>(result), "room link registration failed");
}

using OwnValues = std::array<SchemeValue, 4>;

// ownerOf takes the command as element 3, so its place is fixed. The program is quoted because a
// path may contain spaces, and the link is filled in for %1. Windows treats a key as a link scheme
// if it has a value named URL Protocol.
static OwnValues ownValues(const std::string& program) {
    return {{{"", "", "URL:Velocity Edge Karts Archipelago room link"},
             {"", "URL Protocol", ""},
             {"", Marker, "1"},
             {SchemeStore::OpenCommand, "", '"' + program + "\" \"%1\""}}};
}

static bool isPath(const std::string& program) {
    return !program.empty() && program.size() <= LongestProgram && Utf8_IsValid(program) &&
           std::none_of(program.begin(), program.end(), [](char c) { return static_cast<unsigned char>(c) < ' '; });
}

static const SchemeValue* find(const SchemeSnapshot& snapshot, const std::string& key, const std::string& name) {
    const auto found = std::find_if(snapshot.values.begin(), snapshot.values.end(), [&](const SchemeValue& v) { return v.key == key && v.name == name; });
    return found == snapshot.values.end() ? nullptr : &*found;
}

// Without the marker, existing keys belong to another program. With it, the command must match
// exactly, so a copy of this game in another folder, or a marker without a command, counts as
// another client.
static SchemeOwner ownerOf(const SchemeSnapshot& snapshot, const std::string& program) {
    if (snapshot.keys.empty()) return SchemeOwner::None;
    if (!find(snapshot, "", Marker)) return SchemeOwner::OtherProgram;
    const SchemeValue* command = find(snapshot, SchemeStore::OpenCommand, "");
    return command && *command == ownValues(program)[3] ? SchemeOwner::ThisClient : SchemeOwner::OtherClient;
}

SchemeOwner LinkScheme_QueryOwner(SchemeStore& store, const std::string& program) {
    SchemeSnapshot snapshot;
    return store.snapshot(snapshot) ? ownerOf(snapshot, program) : SchemeOwner::Unavailable;
}

static void addKey(SchemeSnapshot& snapshot, const std::string& key) {  // adds the key and all its parents
    std::vector<std::string>& keys = snapshot.keys;
    // Keeps the list sorted and free of duplicates, as the comparison of whole snapshots and the
    // binary search in restore need it. The key "a/b/c" adds "", "a", "a/b" and "a/b/c".
    const auto add = [&](const std::string& one) {
        const auto at = std::lower_bound(keys.begin(), keys.end(), one);
        if (at == keys.end() || *at != one) keys.insert(at, one);
    };
    add("");
    for (std::size_t slash = key.find('/'); slash != key.npos; slash = key.find('/', slash + 1)) add(key.substr(0, slash));
    add(key);
}

static void addValue(SchemeSnapshot& snapshot, const SchemeValue& value) {
    const auto before = [](const SchemeValue& a, const SchemeValue& b) { return std::tie(a.key, a.name) < std::tie(b.key, b.name); };
    const auto at = std::lower_bound(snapshot.values.begin(), snapshot.values.end(), value, before);
    // If neither is less than the other, key and name are the same. The text is then replaced, so
    // a key never gets two values of one name.
    if (at != snapshot.values.end() && !before(value, *at))
        *at = value;
    else
        snapshot.values.insert(at, value);
}

static bool isNow(SchemeStore& store, const SchemeSnapshot& expected) {
    SchemeSnapshot now;
    return store.snapshot(now) && now == expected;
}

static bool restore(SchemeStore& store, const SchemeSnapshot& before) {
    SchemeSnapshot now;
    if (!store.snapshot(now)) return false;
    // `now` was read before these writes and still lists what has to go. The results of the single
    // calls are ignored, because the comparison at the end decides. Sorted order creates parents
    // before their children.
    for (const std::string& key : before.keys) store.createKey(key);
    for (const SchemeValue& value : before.values) store.setText(value.key, value.name, value.text);
    for (const SchemeValue& value : now.values)
        if (!find(before, value.key, value.name)) store.deleteText(value.key, value.name);
    for (auto key = now.keys.rbegin(); key != now.keys.rend(); ++key)  // children must be deleted before their parents
        if (!std::binary_search(before.keys.begin(), before.keys.end(), *key)) store.deleteEmptyKey(*key);
    return isNow(store, before);
}

static SchemeResult undo(SchemeStore& store, const SchemeSnapshot& before, const std::string& program, SchemeOwner& owner) {
    const bool isUndone = restore(store, before);
    owner = LinkScheme_QueryOwner(store, program);
    return isUndone ? SchemeResult::Undone : SchemeResult::Failed;
}

SchemeResult LinkScheme_Register(SchemeStore& store, const std::string& program, bool force, SchemeOwner& owner) {
    SchemeSnapshot before;
    owner = SchemeOwner::Unavailable;
    if (!store.snapshot(before)) return SchemeResult::Failed;
    owner = ownerOf(before, program);
    if (!isPath(program)) return SchemeResult::BadPath;
    if (!force && owner == SchemeOwner::OtherProgram) return SchemeResult::OtherProgram;
    if (!force && owner == SchemeOwner::OtherClient) return SchemeResult::NotOurs;

    // The wanted state is the present one plus our keys and values. With `force`, other values of
    // the former owner therefore remain.
    SchemeSnapshot expected = before;
    addKey(expected, SchemeStore::OpenCommand);
    const OwnValues values = ownValues(program);
    for (const SchemeValue& value : values) addValue(expected, value);
    if (expected == before) return SchemeResult::Ok;  // already registered; this is the usual case

    const bool isWritten = store.createKey(SchemeStore::OpenCommand) && std::all_of(values.begin(), values.end(), [&](const SchemeValue& value) {
                               return store.setText(value.key, value.name, value.text);
                           });
    // Successful calls are not enough: the store must now hold exactly the expected state, or the
    // former one is put back.
    if (!isWritten || !isNow(store, expected)) return undo(store, before, program, owner);
    owner = SchemeOwner::ThisClient;
    return SchemeResult::Ok;
}

SchemeResult LinkScheme_Unregister(SchemeStore& store, const std::string& program, SchemeOwner& owner) {
    SchemeSnapshot before, ours;
    owner = SchemeOwner::Unavailable;
    if (!store.snapshot(before)) return SchemeResult::Failed;
    owner = ownerOf(before, program);
    if (owner == SchemeOwner::None || owner == SchemeOwner::OtherProgram) return SchemeResult::NotOurs;
    addKey(ours, SchemeStore::OpenCommand);
    const OwnValues values = ownValues(program);
    for (const SchemeValue& value : values) addValue(ours, value);
    // Nothing is removed unless the store holds exactly our values and their keys. Another client
    // passes the test above but has a different command, so it ends here.
    if (before != ours) return SchemeResult::ChangedOutside;

    // Values go first, so that the keys are empty when their turn comes. A parent's name is the
    // beginning of its child's and sorts before it, so going backwards reaches children first.
    bool isDeleted = std::all_of(values.rbegin(), values.rend(), [&](const SchemeValue& value) { return store.deleteText(value.key, value.name); });
    for (auto key = ours.keys.rbegin(); isDeleted && key != ours.keys.rend(); ++key) isDeleted = store.deleteEmptyKey(*key);
    SchemeSnapshot now;
    if (!isDeleted || !store.snapshot(now) || ownerOf(now, program) == SchemeOwner::ThisClient) return undo(store, before, program, owner);
    owner = ownerOf(now, program);  // from now on another program opens the links, if there is one
    return SchemeResult::Ok;
}

// Path of a file that exists while the player doesn't want this copy to open room links.
static std::string declinedPath() { return Path_Join(RoomLink_Dir().path, "room-links-declined.txt"); }

static void storeChoice(bool isWanted) {
    const std::string path = declinedPath();
    // Deleting may fail because there is no file, which is just as good, so the second test asks
    // whether it is still there. Only its existence counts; that is why it is written empty.
    const bool isStored = isWanted ? File_Delete(path) || !File_IsRegular(path) : File_WriteWhole(path, {}) == FileError::None;
    if (!isStored) ApLog_WriteLine("[AP LINK] room links: the player's choice could not be stored for the next start\n");
}

static bool isLeftBehind(SchemeStore& store) {  // true: the registered program was a copy of this game, and is gone
    SchemeSnapshot now;
    if (!store.snapshot(now) || !find(now, "", Marker)) return false;
    const SchemeValue* const command = find(now, SchemeStore::OpenCommand, "");
    if (!command || !command->text.starts_with('"')) return false;
    // Takes the path out of a command in the form of ownValues. In `"C:\g.exe" "%1"` the closing
    // quote is at 9, so the path is the 8 characters from position 1.
    return Plat_Stat(command->text.substr(1, command->text.find("\" \"%1\"") - 1)).kind == PlatKind::Missing;
}

void LinkScheme_RegisterAtLaunch() {
    if (File_IsRegular(declinedPath())) return ApLog_WriteLine("[AP LINK] room links at launch: not registered, as the player chose\n");
    const std::string program = Plat_SelfPath();
    if (program.empty()) {
        ApLog_WriteLine("[AP LINK] room links: this client's path is unavailable; not registered\n");
        return;
    }
    SchemeOwner owner;
    SchemeStore& store = Plat_SchemeStore();
    // isLeftBehind serves as `force`. It requires the marker, so a launch can take over the links
    // of a copy that is gone, but not those of another program.
    const SchemeResult result = LinkScheme_Register(store, program, isLeftBehind(store), owner);
    ApLog_Print("[AP LINK] room links at launch: %s (%s)\n", LinkScheme_ResultText(result), LinkScheme_OwnerText(owner));
}

static bool refresh(unsigned frame) {  // call every frame while a page about room links is open; true: the page has just opened
    LinkSchemeMenu& menu = g_linkSchemeMenu;
    // The page counts as still open if the last call was in this frame or the one before: from 100
    // to 101 it stays open, from 100 to 105 it has been closed in between. The unsigned difference
    // also holds when the counter wraps to 0.
    const bool isOpen = frame - menu.lastFrame <= 1;
    menu.lastFrame = frame;
    if (isOpen) return false;
    menu.owner = LinkScheme_QueryOwner(Plat_SchemeStore(), Plat_SelfPath());
    menu.message = nullptr;
    menu.showNotice = false;
    return true;
}

void LinkScheme_RefreshOwner(unsigned frame) { refresh(frame); }

void LinkScheme_RefreshNotice(unsigned frame) {
    // refresh must stand first, because it has to record the frame even if no notice is due.
    if (!refresh(frame) || g_linkSchemeMenu.owner != SchemeOwner::OtherProgram || RoomLink_NoticeShown()) return;
    g_linkSchemeMenu.showNotice = true;
    RoomLink_TouchNotice();
}

void LinkScheme_MenuAction() {
    LinkSchemeMenu& menu = g_linkSchemeMenu;
    menu.showNotice = false;
    const std::string program = Plat_SelfPath();
    if (program.empty()) {
        menu.message = "Room links unavailable here";
        return;
    }
    SchemeStore& store = Plat_SchemeStore();
    // Asks the store again, because menu.owner may be out of date since the page was opened.
    // Registering from the menu uses `force`, so it also replaces another program or client.
    const bool isOurs = LinkScheme_QueryOwner(store, program) == SchemeOwner::ThisClient;
    const SchemeResult result = isOurs ? LinkScheme_Unregister(store, program, menu.owner) : LinkScheme_Register(store, program, true, menu.owner);
    // `isOurs` is the state before the action, so its opposite is the new choice. After a failure
    // the stored choice stays as it was.
    if (result == SchemeResult::Ok) storeChoice(!isOurs);
    menu.message = result == SchemeResult::Ok ? nullptr : "Room links could not be changed";
    ApLog_Print("[AP LINK] room links action: %s (%s)\n", LinkScheme_ResultText(result), LinkScheme_OwnerText(menu.owner));
}
