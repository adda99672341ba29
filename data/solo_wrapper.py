"""Runs a command of the runtime with this program's changes.

The runtime's own functions do the work; some of them are replaced in its namespace before the command runs. Solo seeds never contain hidden tracks, and
players' files from older releases are repaired while they are read. Two new commands save a file for generating seeds elsewhere: "export-room-yaml" with the
current settings, and "export-ready-yaml" with every installed track that is publicly available. "serve-secretly" is "serve" with a password from the first
line of standard input, because every user of a computer can read the arguments of its processes.

Arguments: the runtime's script, the digests of hidden levels separated by ",", the command, and the command's arguments.
"""
import copy
import importlib.util
import json
import os
import shutil
import sys
import tempfile
import uuid
from pathlib import Path

VENUE_KEY = "malgrim-vortex"
VENUE_NAME = "Malgrim Vortex"
VENUE_AUTHOR = "The VEK team"
VENUE_UUID_NAME = "https://www.zantro.invalid/tracks/malgrim-vortex"
UPDATE_RUNTIME = "Update the client with its matching Play Solo runtime and apworld to export YAML."


class Runtime:
    """The runtime's namespace. Functions are looked up at each call, because they can be replaced."""

    def __init__(self, script):
        spec = importlib.util.spec_from_file_location("vek_solo", script)
        module = importlib.util.module_from_spec(spec)
        sys.modules["vek_solo"] = module
        exec(spec.loader.source_to_code(Path(script).read_bytes(), script), module.__dict__)  # a loader could run other code, from a sent __pycache__
        self.space = module.main.__globals__

    def __getattr__(self, name):
        try:
            return self.space[name]
        except KeyError:
            raise AttributeError(name) from None

    def has(self, name):
        return name in self.space

    def replace(self, name, make):
        self.space[name] = make(self.space.get(name))

    def world(self, module):
        return self._world_module(module)

    def fail(self, kind, message):
        raise self.SoloError(kind, message)


def files_of(entry, member="files"):
    files = entry.get(member) if isinstance(entry, dict) else None
    return [file for file in files if isinstance(file, dict)] if isinstance(files, list) else []


def track_key(entry):
    return entry.get("track_key", entry.get("content_id"))


def custom_tracks(section):
    tracks = section.get("custom_tracks")
    return [track for track in tracks if isinstance(track, dict)] if isinstance(tracks, list) else []


def keep_tracks(section, kept):
    if kept:
        section["custom_tracks"] = kept
    else:
        section.pop("custom_tracks", None)


def names_of(runtime, entry, entries):
    if runtime.has("_yaml_pick_names"):
        return set(runtime._yaml_pick_names(entry, entries, [entry]))
    return {name for name in (entry.get("content_id"), entry.get("display_name")) if isinstance(name, str)}


def names_of_all(runtime, some, entries):
    return set().union(*(names_of(runtime, entry, entries) for entry in some))


# ---- hidden tracks

def is_hidden(descriptor, hidden):
    return any(file.get("role") == "lev" and file.get("sha256") in hidden for file in files_of(descriptor))


def is_bundled_copy(runtime, entry):
    try:
        listed = runtime.world("custom_packages").yaml_track_entry(entry)
        return bool(runtime.world("malgrim_vortex").bundled_copy({"custom_tracks": [listed]}))
    except LookupError:
        return False


def enabled(choice, names):
    """The names that an option enables by a list or a text with commas; any other value enables all names."""
    if isinstance(choice, str) and choice != "all":
        choice = [name.strip() for name in choice.split(",")]
    return {name for name in names if name in choice} if isinstance(choice, list) else set(names)


def leave_out(runtime, document, removed, is_venue_picked):
    """A copy of the document without these custom tracks, and without entries that only refer to them."""
    plan = runtime.world("content_plan")
    section = runtime._section(document)
    tracks = custom_tracks(section)
    kept = [track for track in tracks if track not in removed]
    required = enabled(section.get("retail_tracks", "all"), plan.RETAIL)
    if section.get("crystal_challenge_count") not in (0, "0"):
        required |= enabled(section.get("crystal_arenas", "all"), plan.arena_content.ARENAS)
    modes = {"default", *plan.RETAIL} | ({VENUE_NAME} if is_venue_picked else set())
    names = names_of_all(runtime, removed, tracks) - names_of_all(runtime, kept, tracks)

    changed = copy.deepcopy(document)
    section = runtime._section(changed)
    keep_tracks(section, kept)
    if isinstance(section.get("required_entries"), list):
        section["required_entries"] = [name for name in section["required_entries"] if name not in names - required]
    if isinstance(section.get("track_modes"), dict):
        section["track_modes"] = {name: mode for name, mode in section["track_modes"].items() if name not in names - modes}
    return changed


def with_visible_tracks(runtime, hidden, apply_tracks):
    def apply_visible_tracks(paths, document, assets, picked, guaranteed, page=False):
        section = runtime._section(document)
        without_bundle = bool(page and runtime.MALGRIM_ID not in picked and runtime._malgrim_pick(section))
        tracks = custom_tracks(section)
        removed = [track for track in tracks if is_hidden(track, hidden) or (without_bundle and is_bundled_copy(runtime, track))]
        if removed:
            document = leave_out(runtime, document, removed, runtime.MALGRIM_ID in picked)
        document = apply_tracks(paths, document, assets, picked, guaranteed, page)
        section = runtime._section(document)
        tracks = custom_tracks(section)
        modes = section.get("track_modes")
        if without_bundle and isinstance(modes, dict) and VENUE_NAME not in names_of_all(runtime, tracks, tracks):
            modes.pop(VENUE_NAME, None)
        return document

    return apply_visible_tracks


# ---- files of older releases, in which the relic files of Malgrim Vortex are a separate track

def repaired(runtime, document):
    section = runtime._section(document)
    venue = runtime.world("malgrim_vortex")
    relic = [("lev", getattr(venue, "MALGRIM_RELIC_LEV_SHA256", None)), ("vrm", getattr(venue, "MALGRIM_RELIC_VRM_SHA256", None))]
    tracks = custom_tracks(section)
    legacy = [track for track in tracks
              if track_key(track) == VENUE_KEY and [(file.get("role"), file.get("sha256")) for file in files_of(track)] == relic]
    if not legacy or not all(digest for _, digest in relic):
        return document
    names = names_of_all(runtime, legacy, tracks)
    document = copy.deepcopy(document)
    section = runtime._section(document)
    keep_tracks(section, [track for track in tracks if track not in legacy])
    required = section.get("required_entries")
    if isinstance(required, list) and names & set(required):
        section["required_entries"] = [name for name in required if name not in names]
        section["malgrim_vortex_track"] = "own_pad"
    elif not runtime._malgrim_pick(section):
        section["malgrim_vortex_track"] = "in_pool"
    if isinstance(section.get("track_modes"), dict):
        runtime.world("content_plan").move_bundled_malgrim_modes(section["track_modes"], names)
    return document


def repair_readers(runtime):
    def reading(read):
        return lambda *args, **named: repaired(runtime, read(*args, **named))

    def preparing(prepare):
        def is_document(value):
            return isinstance(value, dict) and runtime.GAME in value

        return lambda *args, **named: prepare(*(repaired(runtime, one) if is_document(one) else one for one in args), **named)

    if runtime.has("read_player_yaml"):
        runtime.replace("read_player_yaml", reading)
    if runtime.has("_prepare_document"):
        runtime.replace("_prepare_document", preparing)


# ---- saving a player's file

def check_export(runtime):
    if not hasattr(runtime.world("malgrim_vortex"), "MALGRIM_RELIC_VRM_SHA256") or not runtime.has("_carry_relic_pair"):
        runtime.fail("export", UPDATE_RUNTIME)


def publish(temporary, target):
    """Never replaces a file."""
    if os.name == "nt":
        os.rename(temporary, target)
    else:
        os.link(temporary, target)


def save_yaml(runtime, paths, documents, folder, prefix):
    for document in documents:
        for entry in custom_tracks(runtime._section(document)):
            if "content_id" in entry and "track_key" not in entry:
                entry["track_key"] = entry.pop("content_id")
    temporary = None
    try:
        folder = Path(folder)
        paths.check_one(folder)
        folder.mkdir(parents=True, exist_ok=True)
        runtime.clear_tmp(paths)
        handle, temporary = tempfile.mkstemp(prefix=prefix, suffix=".yaml", dir=paths.tmp)
        with os.fdopen(handle, "w", encoding="utf-8", newline="\n") as file:
            file.write("---\n".join(runtime.dump_yaml(document) for document in documents))
        target = folder / Path(temporary).name
        publish(temporary, target)
    except OSError as error:
        runtime.fail("export", f"Could not save the YAML. {error.strerror or error}")
    finally:
        if temporary and os.path.exists(temporary):
            os.unlink(temporary)
    return {"yaml_path": str(target)}


def current_setup_export(runtime):
    def export(paths, request):
        check_export(runtime)

        def prepare(document, source=None, name=None):
            document = runtime.apply_overrides(repaired(runtime, document), name or request.name, request.settings)
            section = runtime._section(document)
            section.pop("track_fill", None)
            section.pop("placed_track_letters", None)
            document = runtime.apply_tracks(paths, document, request.assets, request.picked, request.guaranteed, request.page)
            presets = os.path.realpath(paths.presets)
            if request.stamp or (source and os.path.realpath(source).startswith(presets + os.sep)):
                runtime.stamp_requires(document)
            return document

        if runtime.has("prepared_players"):
            documents = runtime.prepared_players(paths, request, prepare)
        else:
            documents = [prepare(runtime.read_player_yaml(paths, request.yaml), request.yaml)]
        return save_yaml(runtime, paths, documents, paths.yamls, "room-")

    return export


# ---- all tracks that are ready

def pin_key(files):
    pins = {file.get("role"): file for file in files}
    return f"{pins['lev']['sha256']}:{pins['vrm']['sha256']}" if {"lev", "vrm"} <= pins.keys() else ""


class Sources:
    """Where tracks are available, read from a file that the program has written."""

    def __init__(self, path):
        with open(path, encoding="utf-8") as file:
            known = json.load(file)
        self.registry, self.patches, self.fallback = (known.get(name, {}) for name in ("registry", "patches", "fallback"))

    def are_downloadable(self, files):
        key = pin_key(files)
        if key not in self.registry:
            return key in self.fallback
        pins = {file["role"]: file for file in files}
        return [pins["lev"]["bytes"], pins["vrm"]["bytes"], True] in self.registry[key]


def revision_order(revision):
    base, _, suffix = revision.partition("+")[0].partition("-")
    numbers = base.split(".")
    if len(numbers) != 3 or not all(number.isdigit() for number in numbers):
        return (), False, ((1, revision),)
    parts = tuple((0, int(part)) if part.isdigit() else (1, part) for part in suffix.split(".")) if suffix else ()
    return tuple(int(number) for number in numbers), not suffix, parts


def venue_record(runtime, assets, times):
    """The track that comes with the program, or None if one of its four files is missing or changed."""
    venue = runtime.world("malgrim_vortex")
    digests = [venue.MALGRIM_LEV_SHA256, venue.MALGRIM_VRM_SHA256, venue.MALGRIM_RELIC_LEV_SHA256, venue.MALGRIM_RELIC_VRM_SHA256]
    folder = Path(assets) / "tracks" / runtime.MALGRIM_FOLDER
    present = {file.name.lower(): file for file in folder.iterdir() if file.is_file()} if folder.is_dir() else {}
    pins = []
    for name, digest in zip(runtime.MALGRIM_FILES, digests):
        file = present.get(name.lower())
        if file is None or runtime.sha256_file(file) != digest:
            return None
        role = file.suffix[1:].lower()
        pins.append({"role": role, "sha256": digest, "bytes": file.stat().st_size, "format": "vek-" + role, "format_version": 1})
    return {"id": "package/malgrim-vortex/1.1.5", "content_id": venue.MALGRIM_TRACK_KEY, "uuid": str(uuid.uuid5(uuid.NAMESPACE_URL, VENUE_UUID_NAME)),
            "revision": "1.1.5", "display_name": venue.MALGRIM_VORTEX, "author": VENUE_AUTHOR, "laps": runtime.world("content_plan").MALGRIM_LAPS,
            "capabilities": dict.fromkeys(("arcade", "time_trial", "vek_tokens", "relic", "quenna"), True),
            "files": pins[:2], "relic_files": pins[2:], "relic_revision": "1.1.6", "relic_targets": times, "evidence": []}


def is_relic_pair_ready(runtime, assets, track):
    revision, pins = track.get("relic_revision"), files_of(track, "relic_files")
    if revision in runtime._installed_versions_by_pins(assets, pins):
        return True
    keys = runtime.world("destinations").equivalent_track_keys(track["content_id"])
    roots = [Path(assets) / "tracks" / name for key in keys for name in (key, f"{key}-{revision}")]
    folders = [folder for root in roots for folder in (root, root / "original")]
    return all(any(runtime._pinned_file(folder, pin) for folder in folders) for pin in pins)


def has_adventure_mode(track):
    can = track.get("capabilities") or {}
    return bool(can.get("arcade") or (can.get("relic") and can.get("time_trial")))


def why_not_ready(runtime, assets, track, sources, entries):
    """The reason why the track can't be exported. None: it can, and now has its public source."""
    venue = runtime.world("malgrim_vortex")
    files, relic = files_of(track), files_of(track, "relic_files")
    if files and files[0].get("sha256") in (venue.MALGRIM_LEV_SHA256, venue.MALGRIM_RELIC_LEV_SHA256) and not relic:
        return "use the merged Malgrim Vortex build"
    public = (sources.are_downloadable(files) or bool((track.get("locator") or {}).get("source_url"))
              or any(runtime._same_package(track, known) for known in runtime.world("content_plan").PACKAGES))
    if not public and pin_key(files) in sources.patches:
        track["locator"] = sources.patches[pin_key(files)]
        public = True
    if relic and not sources.are_downloadable(relic):
        public = False
    if not public or not has_adventure_mode(track):
        return "no Adventure mode or public source"
    if relic and not is_relic_pair_ready(runtime, assets, track):
        return "the Relic pair is missing or differs from its pins"
    try:
        runtime.world("custom_packages").admit_all([*entries, track])
    except Exception as error:  # the world can raise any exception
        return str(error)
    return None


def ready_tracks_export(runtime, times, sources_path):
    def export(paths, request):
        check_export(runtime)
        sources = Sources(sources_path)
        tracks = sorted(runtime.installed_tracks(paths, request.assets), reverse=True,
                        key=lambda track: ("relic_files" in track, revision_order(track["revision"]), track["id"]))
        venue = venue_record(runtime, request.assets, times)
        entries, omitted = [], 0
        for track in ([venue] if venue else []) + tracks:
            reason = why_not_ready(runtime, request.assets, track, sources, entries)
            if reason is None:
                entries.append(track)
            else:
                omitted += 1
                runtime._note(f"{track['display_name']} {track['revision']}: {reason}")
        if not entries:
            runtime.fail("track", "No Ready tracks with a public source can be exported.")
        entries.sort(key=lambda track: track["content_id"])
        section = {"accessibility": "full", "custom_tracks": entries}
        if venue:
            section["malgrim_vortex_track"] = "in_pool"
        document = {"name": request.name or "Player", "game": runtime.GAME, runtime.GAME: section}
        saved = save_yaml(runtime, paths, [document], Path(paths.solo) / "exports", "ready-tracks-")
        return {**saved, "exported": len(entries), "omitted": omitted}

    return export


# ---- the command

def with_own_world_folder(runtime, folders):
    """Gives each export a separate copy of the world file, because two programs may export simultaneously."""
    def wrap(bootstrap):
        def bootstrap_core(paths, *args, **named):
            folders.append(tempfile.mkdtemp(prefix="export-world-", dir=paths.tmp))
            paths.ap_home = Path(folders[-1])
            return bootstrap(paths, *args, **named)

        return bootstrap_core

    runtime.replace("bootstrap_core", wrap)


def add_exports(runtime, folders):
    command = sys.argv[1] if len(sys.argv) > 1 else ""
    if command in ("export-room-yaml", "export-ready-yaml") and runtime.has("bootstrap_core"):
        with_own_world_folder(runtime, folders)
    if command == "export-room-yaml":
        sys.argv[1] = "generate"
        runtime.replace("generate", lambda _: current_setup_export(runtime))
    elif command == "export-ready-yaml":
        targets, sources = sys.argv[2:4]
        times = dict(zip(("sapphire", "gold", "platinum"), json.loads(targets)))
        runtime.replace("save_room_yaml", lambda _: ready_tracks_export(runtime, times, sources))
        sys.argv[1:4] = ["save-room-yaml"]


def read_line():
    """Reads single bytes, so that the rest of the input is left for the runtime."""
    line = b""
    while (byte := os.read(0, 1)) not in (b"", b"\n"):
        line += byte
    return line.decode("utf-8")


def run():
    script, digests, *command = sys.argv[1:]
    sys.argv = [script, *command]
    runtime = Runtime(script)
    if command[0] == "serve-secretly":
        sys.argv[1:] = ["serve", *command[1:], "--password=" + read_line()]
        return runtime.main()
    hidden = set(digests.split(","))
    runtime.replace("_descriptor_sources", lambda own: lambda paths: [one for one in own(paths) if not is_hidden(one, hidden)])
    runtime.replace("apply_tracks", lambda own: with_visible_tracks(runtime, hidden, own))
    repair_readers(runtime)
    folder, made = os.getcwd(), []
    add_exports(runtime, made)
    try:
        return runtime.main()
    finally:
        os.chdir(folder)
        for one in made:
            shutil.rmtree(one, ignore_errors=True)


sys.exit(run())
