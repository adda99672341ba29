"""A runtime for the tests: it answers like the real one, has the functions that the program's wrapper replaces, and serves rooms with vek_room.

VEK_TEST_RUNTIME makes commands fail: "COMMAND:ACT", several separated by ";". The acts are
  crash             ends without an answer          rubbish     prints a line that is no event, and ends
  hang              never answers                   deaf        serves, but ignores "/exit"
  error=KIND=TEXT   fails with this error           NAME=VALUE  changes a value in the event "ready", for example port=1
"""
import argparse
import copy
import hashlib
import json
import os
import random
import shutil
import subprocess
import sys
import threading
import time
from pathlib import Path
from types import SimpleNamespace

import yaml

GAME = "Velocity Edge Karts"
WORLD_VERSION = "1.4.0"
MALGRIM_ID = "builtin/malgrim-vortex"
MALGRIM_FOLDER = "malgrim-vortex"
MALGRIM_FILES = ("vortex.lev", "vortex.vrm", "vortex-relic.lev", "vortex-relic.vrm")
TARGET_TIMES = {"sapphire": 182400, "gold": 139200, "platinum": 100800}


class SoloError(Exception):
    def __init__(self, kind, message, option=""):
        super().__init__(message)
        self.kind, self.message, self.option = kind, message, option


def say(event, **members):
    print(json.dumps({"event": event, **members}, ensure_ascii=False), flush=True)


def _note(text):
    print(text, file=sys.stderr)


# ---- folders and files

class Paths(SimpleNamespace):
    def check_one(self, folder):
        if Path(folder).is_symlink():
            raise SoloError("link", "The solo folder is a link. Make it a normal folder inside the client folder.")


def find_paths():
    runtime = Path(__file__).resolve().parent
    solo = runtime.parent / "solo"
    paths = Paths(runtime=runtime, solo=solo, rooms=solo / "rooms", yamls=solo / "yamls", inbox=solo / "inbox", tmp=solo / "tmp",
                  presets=runtime / "presets", ap_home=solo / "tmp")
    for folder in (paths.rooms, paths.yamls, paths.inbox, paths.tmp):
        folder.mkdir(parents=True, exist_ok=True)
    return paths


def clear_tmp(paths):
    for file in paths.tmp.glob("*.yaml"):
        file.unlink()


def bootstrap_core(paths):
    (Path(paths.ap_home) / "vek.apworld.tmp").write_bytes((paths.runtime.parent / "vek.apworld").read_bytes())


def dump_yaml(document):
    return yaml.safe_dump(document, allow_unicode=True, sort_keys=False)


def read_player_yaml(paths, source):
    try:
        document = yaml.safe_load(Path(source).read_text(encoding="utf-8"))
    except (OSError, yaml.YAMLError) as error:
        raise SoloError("yaml", f"This YAML can't be read: {error}") from None
    if not isinstance(document, dict) or GAME not in document:
        raise SoloError("yaml", f"This YAML is not for {GAME}.")
    return document


def sha256_file(path):
    return hashlib.sha256(Path(path).read_bytes()).hexdigest()


# ---- functions that the program's wrapper uses

def _section(document):
    return document.setdefault(GAME, {})


def _custom_tracks(section):
    return section.get("custom_tracks", [])


def _malgrim_pick(section):
    return section.get("malgrim_vortex_track", "off") != "off"


def _same_package(one, other):
    return one.get("uuid") == other.get("uuid")


def _installed_versions_by_pins(assets, pins):
    return set()


def _pinned_file(folder, pin):
    return any(file.is_file() and sha256_file(file) == pin["sha256"] for file in folder.iterdir()) if folder.is_dir() else False


def _world_module(name):
    venue = {"MALGRIM_LEV_SHA256": "a" * 64, "MALGRIM_VRM_SHA256": "b" * 64, "MALGRIM_RELIC_LEV_SHA256": "c" * 64, "MALGRIM_RELIC_VRM_SHA256": "d" * 64,
             "MALGRIM_TRACK_KEY": "malgrim-vortex", "MALGRIM_VORTEX": "Malgrim Vortex", "bundled_copy": lambda section: False}
    plan = {"RETAIL": ["Crystal Bay"], "arena_content": SimpleNamespace(ARENAS=["Skull Rock"]), "PACKAGES": [], "MALGRIM_LAPS": 3,
            "move_bundled_malgrim_modes": lambda modes, names: [modes.__setitem__("Malgrim Vortex", modes.pop(name)) for name in list(modes) if name in names]}
    return SimpleNamespace(**{"malgrim_vortex": venue, "content_plan": plan, "destinations": {"equivalent_track_keys": lambda key: [key]},
                              "custom_packages": {"yaml_track_entry": lambda entry: entry, "admit_all": lambda entries: None}}[name])


def _descriptor_sources(paths):
    folder = paths.solo / "tracks"
    return [json.loads(file.read_text()) for file in sorted(folder.glob("*.json"))] if folder.is_dir() else []


def _listed_tracks(paths):
    """Tracks by the ids with which the program chooses them. If a track has several builds, their ids contain a part of the files' digests."""
    listed = {}
    for track in _descriptor_sources(paths):
        build = "".join(pin["sha256"][:16] for pin in track["files"])
        listed[f"{track['id']}@{build}" if track["id"] in listed else track["id"]] = (build, track)
    return listed


def installed_tracks(paths, assets):
    return _descriptor_sources(paths)


def _carry_relic_pair(track):
    return track


def stamp_requires(document):
    document["requires"] = {"game": {GAME: WORLD_VERSION}}


def apply_overrides(document, name, settings):
    document = copy.deepcopy(document)
    if name:
        document["name"] = name
    for setting in settings:
        option, _, value = setting.partition("=")
        _section(document)[option] = json.loads(value)
    return document


def apply_tracks(paths, document, assets, picked, guaranteed, page=False):
    if not page:
        return document
    document = copy.deepcopy(document)
    section = _section(document)
    section["malgrim_vortex_track"] = "off" if MALGRIM_ID not in picked else "own_pad" if MALGRIM_ID in guaranteed else "in_pool"
    tracks = [track for name, (_, track) in _listed_tracks(paths).items() if name in picked]
    if tracks:
        section["custom_tracks"] = tracks
    return document


def _prepare_document(document, request, paths):
    document = apply_overrides(document, request.name, request.settings)
    return apply_tracks(paths, document, request.assets, request.picked, request.guaranteed, request.page)


def prepared_players(paths, request, prepare):
    if not request.players:
        return [prepare(read_player_yaml(paths, request.yaml), request.yaml)]
    return [prepare(yaml.safe_load(player["yaml"]), None, player["name"]) for player in request.players]


# ---- the commands

PRESETS = [("quick", "Quick game", "One race and its goal.", ""), ("long", "Long game", "Every track, every boss: an evening or three.", ""),
           ("broken", "Broken", "", "This preset needs a newer client.")]


def list_presets(paths):
    paths.presets.mkdir(exist_ok=True)
    presets = []
    for name, label, summary, error in PRESETS:
        file = paths.presets / f"{name}.yaml"
        if not file.exists():
            file.write_text(dump_yaml({"game": GAME, GAME: {"race_laps": 3 if name == "quick" else 5}}), encoding="utf-8")
        presets.append({"id": name, "label": label, "summary": summary, "error": error, "path": str(file)})
    return presets


def list_yamls(folder, source):
    return [{"file": file.name, "path": str(file), "source": source, "name": (yaml.safe_load(file.read_text(encoding="utf-8")) or {}).get("name", "")}
            for file in sorted(folder.glob("*.yaml"))]


def read_room(folder):
    room = json.loads((folder / "room.json").read_text(encoding="utf-8"))
    state = json.loads((folder / "state.json").read_text()) if (folder / "state.json").exists() else None
    counts = [(len(slot["checked"]), len(slot["checked"]) + len(slot["missing"])) for slot in state["slots"]] if state else []
    players = []
    for number, name in enumerate(room["players"], 1):
        done, total = counts[number - 1] if counts else (0, 0)
        players.append({"name": name, "slot_id": number, "checks_done": done, "locations_total": total, "goal": False})
    listed = {key: room[key] for key in ("room_id", "seed_name", "origin", "preset", "created")}
    listed.update(slot=room["players"][0], world_version=WORLD_VERSION, room_world_version=room["world_version"], checks_done=players[0]["checks_done"],
                  locations_total=players[0]["locations_total"], done=False)
    if len(players) > 1:
        listed["slots"] = players
    return listed


def run_list(paths, request):
    rooms = [read_room(file.parent) for file in sorted(paths.rooms.glob("*/room.json"), key=lambda file: file.stat().st_mtime, reverse=True)]
    return {"rooms": rooms, "presets": list_presets(paths), "yamls": list_yamls(paths.yamls, "yamls"), "inbox": list_yamls(paths.inbox, "inbox"),
            "inbox_path": str(paths.inbox)}


RELICS = ["sapphire", "gold", "platinum"]
OPTIONS = [
    {"name": "race_laps", "display_name": "Race Laps", "kind": "range", "range_start": 1, "range_end": 7, "default": 3,
     "doc": "How many **laps** each race has.\n\n* One is quick.\n* Seven is long.\n\n" + "\n\n".join(f"Line {i} of a long text." for i in range(1, 15))},
    {"name": "goal", "display_name": "Goal", "kind": "choice", "choices": [{"name": "trophy"}, {"name": "relics"}], "default": "trophy",
     "doc": "What ends the seed."},
    {"name": "relic_count", "display_name": "Relics For The Goal", "kind": "range", "range_start": 0, "range_end": 9, "default": 1, "doc": "With the goal relics."},
    {"name": "death_link", "display_name": "Death Link", "kind": "toggle", "default": False, "doc": "Others' crashes are yours."},
    {"name": "relics", "display_name": "Relics", "kind": "set", "default": ["gold"], "doc": "Which relics there are."},
    {"name": "traps", "display_name": "Traps", "kind": "dict", "default": {"ice": 10}, "doc": "How often each trap comes.",
     "weight_rows": [{"key": "ice", "label": "Icy road"}, {"key": "fog"}, {"key": "mirror", "label": "Mirrored world"}]},
    {"name": "impossible", "display_name": "Impossible Seed", "kind": "toggle", "default": False, "doc": "No such seed can be made."},
]
OVERLAY = {
    "groups": [{"label": "Races", "options": ["race_laps", "goal", "relic_count", "relics"]}, {"label": "Others", "options": ["death_link", "traps", "impossible"]}],
    "rules": [{"option": "death_link", "forced": False, "reason": "There is nobody to share a death with."},
              {"option": "relic_count", "visible_when": {"goal": ["relics"]}}],
    "checklists": {"relics": [["sapphire", "Sapphire"], ["gold", "Gold"], ["platinum", "Platinum"]]},
    "guards": [{"option": "relics", "at_least": 1, "reason": "At least one relic has to be there."}],
}


def run_describe(paths, request):
    values = _section(read_player_yaml(paths, request.yaml)) if request.yaml else {}
    return {"options": OPTIONS, "values": values, "unresolved": [], "overlay": OVERLAY}


def run_tracks(paths, request):
    tracks = [{"id": MALGRIM_ID, "display_name": "Malgrim Vortex", "revision": "1.1.5", "author": "The VEK team", "source": "builtin",
               "modes": ["trophy", "vek", "relic"], "time_trial": True, "start": 0}]
    for name, (build, track) in _listed_tracks(paths).items():
        tracks.append({**track, "id": name, "build": build, "source": "file", "modes": ["trophy"], "time_trial": True, "start": 0})
    return {"tracks": tracks}


def generate(paths, request):
    bootstrap_core(paths)
    documents = prepared_players(paths, request, lambda document, source, name=None: _prepare_document(document, SimpleNamespace(
        **{**vars(request), "name": name or request.name}), paths))
    if any(_section(document).get("impossible") for document in documents):
        raise SoloError("fill", "no room left for 3 items", "impossible")
    for phase in ("Preparing the world", "Placing items", "Writing the seed"):
        say("progress", phase=phase)
        time.sleep(0.3)
    number = random.SystemRandom().randrange(1, 1 << 30)
    room = {"room_id": f"{number:016x}", "seed_name": f"{number:020d}", "random": number, "origin": "generated", "preset": request.preset or "",
            "created": time.strftime("%Y-%m-%dT%H:%M:%S"), "world_version": WORLD_VERSION, "players": [document.get("name", "Player") for document in documents],
            "custom_tracks": _custom_tracks(_section(documents[0]))}
    folder = paths.rooms / room["room_id"]
    folder.mkdir()
    (folder / "room.json").write_text(json.dumps(room), encoding="utf-8")
    return {"room_id": room["room_id"]}


def run_import_room(paths, request):
    try:
        room = json.loads(Path(request.file).read_text(encoding="utf-8"))
        folder = paths.rooms / room["room_id"]
    except (OSError, ValueError, KeyError):
        raise SoloError("import", "This file is not a room.") from None
    folder.mkdir(exist_ok=True)
    (folder / "room.json").write_text(json.dumps({**room, "origin": "imported"}), encoding="utf-8")
    return {"room_id": room["room_id"]}


def run_import_yaml(paths, request):
    read_player_yaml(paths, request.file)
    shutil.copy(request.file, paths.yamls / Path(request.file).name)
    return {}


def save_room_yaml(paths, request):
    raise SoloError("internal", "not without the program's wrapper")


# ---- serving a room

def is_alive(process):
    try:
        os.kill(process, 0)
        return Path(f"/proc/{process}/stat").read_text().rsplit(")", 1)[1].split()[0] != "Z"
    except (OSError, IndexError):
        return False


def take_lock(lock):
    if lock.exists() and is_alive(int(lock.read_text() or 0)):
        raise SoloError("running", "This room is already being served.")
    lock.write_text(str(os.getpid()))


def pass_orders_on(server, is_deaf):
    for line in sys.stdin:
        if not is_deaf:
            server.stdin.write(line)
            server.stdin.flush()


def serve(paths, request):
    folder = paths.rooms / request.room
    if not (folder / "room.json").exists():
        raise SoloError("room", "This seed is missing.")
    room = json.loads((folder / "room.json").read_text(encoding="utf-8"))
    lock = folder / "session.lock"
    take_lock(lock)
    command = [os.environ["VEK_TEST_ROOM"], folder / "state.json", room["seed_name"], str(room["random"]), "38301", "38320", request.password, *room["players"]]
    server = subprocess.Popen(command, stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True)
    try:
        port = json.loads(server.stdout.readline())["port"]
        player = request.player or room["players"][0]
        ready = {"port": port, "password": request.password, "seed_name": room["seed_name"], "slot": player, "room_id": request.room,
                 "player_count": len(room["players"]), "slot_id": room["players"].index(player) + 1, "slots": read_room(folder).get("slots")}
        ready.update(act for act in acts("serve") if isinstance(act, tuple))
        say("ready", **ready)
        threading.Thread(target=pass_orders_on, args=(server, "deaf" in acts("serve")), daemon=True).start()
        while server.poll() is None and is_alive(request.game_pid):
            time.sleep(0.1)
        server.stdin.close()  # the server then saves and ends
        server.wait()
        say("stopped", reason="exit")
    finally:
        server.kill()
        lock.unlink(missing_ok=True)


# ---- the command line

def acts(command):
    for one in os.environ.get("VEK_TEST_RUNTIME", "").split(";"):
        name, _, act = one.partition(":")
        if name == command and act:
            key, _, value = act.partition("=")
            yield act if not value or key == "error" else (key, json.loads(value))


def misbehave(command):
    for act in acts(command):
        if act == "crash":
            os._exit(1)
        if act == "rubbish":
            print("Traceback (most recent call last):\n{\"event\": 7}\n{broken\n\x01\x02 [] null")
            os._exit(0)
        if act == "hang":
            time.sleep(1000)
        if isinstance(act, str) and act.startswith("error="):
            raise SoloError(*act.split("=")[1:])


def read_request():
    parser = argparse.ArgumentParser()
    parser.add_argument("command")
    parser.add_argument("file", nargs="?")
    for name in ("yaml", "assets", "name", "preset", "set-file", "players-file", "room", "player", "password"):
        parser.add_argument("--" + name, default="")
    parser.add_argument("--game-pid", type=int)
    parser.add_argument("--stamp-requires", action="store_true", dest="stamp")
    parser.add_argument("--tracks-page", action="store_true", dest="page")
    parser.add_argument("--set", action="append", default=[], dest="settings")
    parser.add_argument("--track", action="append", default=[], dest="picked")
    parser.add_argument("--guarantee", action="append", default=[], dest="guaranteed")
    request = parser.parse_args()
    if request.set_file:
        request.settings = json.loads(Path(request.set_file).read_text(encoding="utf-8"))
    request.players = json.loads(Path(request.players_file).read_text(encoding="utf-8")) if request.players_file else []
    return request


def main():
    try:
        request = read_request()
        paths = find_paths()
        misbehave(request.command)
        commands = {"list": run_list, "describe": run_describe, "generate": generate, "import-room": run_import_room, "import-yaml": run_import_yaml,
                    "tracks": run_tracks, "save-room-yaml": save_room_yaml, "serve": serve}
        answer = commands[request.command](paths, request)
        if answer is not None:
            say("result", **answer)
        return 0
    except SoloError as error:
        say("error", kind=error.kind, message=error.message, option=error.option)
        return 1


if __name__ == "__main__":
    sys.exit(main())
