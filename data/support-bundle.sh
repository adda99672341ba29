#!/bin/sh
# Packs the game's logs, crash report and settings into one file that you can attach to a bug report.
# The file doesn't contain passwords, addresses of rooms, links to rooms, or your saves.
set -eu
export LC_ALL=C
CDPATH='' cd -- "$(dirname -- "$0")"

name=support-bundle-$(date +%Y%m%d-%H%M%S)
place=$PWD
[ -w . ] || place=${HOME:-/tmp}
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
mkdir "$work/$name"

read_files() {
    for file in "$@"; do
        [ -z "$(find "./$file" -maxdepth 0 -type f 2>/dev/null)" ] ||  # a link could lead to any other file
            tail -c 8000000 "$file"                                    # enough for a whole log; limits files that a stranger made endless
    done
}

# A second name can come from a backup program, but also belong to a private file. Then the text shows whose file it is.
is_own() {
    [ -n "$(find "./$1" -maxdepth 0 -type f -links 1 2>/dev/null)" ] ||
        read_files "$1" | grep -qaE '^(\[(AP|VEK)[- ]|==== .*CRASH ====$|\[(Video & QoL|Archipelago|Assignment)\])'
}

# Prints everything that identifies a room: values from settings and saves, and the joined rooms in the logs.
names() {
    read_files config.ini ap-config.txt | sed -nE 's/^ *(uri|slot|password) *= *//p'
    read_files vek-ap-tls-rooms.txt
    read_files memcards/slot?/*.ap.json test-disc/memcards/slot?/*.ap.json |
        grep -aoE '"(server|slot|ap_slot)":"([^"\\]|\\.)*"' | sed 's/^[^:]*:"//; s/"$//; s/\\\(.\)/\1/g'
    read_files ./*.log ./*.log.old | sed -nE 's/.*reconnect uri=([^ ]*) slot=(.*)/\1\n\2/p; s/.*cannot reach (.*) after [0-9]+ attempts.*/\1/p
        s/.*connecting slot '\''(.*)'\''.*/\1/p'
}
# Logs can also contain parts of these texts: an address without its scheme, only the host, or a password after a name.
names 2>/dev/null | tr -d '\r' | sed 's/ *$//' >"$work/full"
sed 's|^[a-zA-Z-]*://||; s|/.*||; p; s/.*@//; p; h; s/:[^:]*$//; p; g; s/.*://' "$work/full" | cat "$work/full" - |
    awk 'length > 2 && !seen[tolower($0)]++ { print length, tolower($0) }' | sort -rn | cut -d ' ' -f 2- >"$work/names"

without_secrets() {
    sed -E '
        s#[A-Za-z][A-Za-z0-9+.-]*://[^ "]*#(removed)#g
        s#\[[0-9A-Fa-f]*:[0-9A-Fa-f:.]+\](:[0-9]+)?#(removed)#g
        s#([0-9]{1,3}\.){3}[0-9]{1,3}(:[0-9]+)?#(removed)#g
        s#(localhost|[A-Za-z0-9-]+(\.[A-Za-z0-9-]+)+):[0-9]{4,5}#(removed)#g
        s#([Pp][Aa][Ss][Ss][Ww][Oo][Rr][Dd][^ :=]* *[:=] *).*#\1(removed)#' |
        awk -v names="$work/names" '
            BEGIN { while ((getline name < names) > 0) secret[++count] = name }
            {
                for (i = 1; i <= count; i++) {
                    rest = $0
                    line = ""
                    while (at = index(tolower(rest), secret[i])) {
                        end = at + length(secret[i])
                        isWord = substr(" " rest, at, 1) substr(rest, end, 1) !~ /[A-Za-z0-9]/
                        line = line substr(rest, 1, at - 1) (isWord ? "(removed)" : substr(rest, at, end - at))
                        rest = substr(rest, end)
                    }
                    $0 = line rest
                }
                print
            }'
}

for file in vek-ap.log.old *.log vek-ap-crash.txt controls.ini; do
    ! is_own "$file" || read_files "$file" | without_secrets >"$work/$name/$file"
done
# Only the game's own sections, without the room's settings: other sections could contain anything.
! is_own config.ini || read_files config.ini |
    awk '/^ *\[/ { isOwn = /\[(Video & QoL|Extras|State|Audio|Archipelago|Discord|Authoring|CustomTracks)\]/ } isOwn' |
    without_secrets >"$work/$name/config.ini"

if [ -z "$(ls "$work/$name")" ]; then
    echo "There is nothing to pack yet: start the game once." >&2
    exit 1
fi
tar -czf "$work/$name.tar.gz" -C "$work" "$name"
rm -f "$place/$name.tar.gz"  # otherwise a link with this name would redirect the file
cp "$work/$name.tar.gz" "$place/"
echo "Packed: $place/$name.tar.gz"
tar -tzf "$place/$name.tar.gz" | sed -n 's|.*/\(..*\)|  \1|p'
