#!/bin/sh
# Packs the game's logs, its crash report and the settings into one file that you can send along with a report.
# Passwords, addresses of rooms, links to them and your saves stay here.
set -eu
export LC_ALL=C
cd "$(dirname "$0")"

name=support-bundle-$(date +%Y%m%d-%H%M%S)
place=$PWD
[ -w . ] || place=${HOME:-/tmp}
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
mkdir "$work/$name"

# Whatever names a room: what the settings and the saves know of rooms, and what the logs say was joined.
names() {
    set +e  # most of these files may be missing
    sed -nE 's/^ *(uri|slot|password) *= *//p' config.ini ap-config.txt
    cat vek-ap-tls-rooms.txt
    cat memcards/slot?/*.ap.json test-disc/memcards/slot?/*.ap.json | grep -aoE '"(server|slot|ap_slot)":"[^"]*"' | sed 's/^[^:]*:"//; s/"$//'
    cat ./*.log ./*.log.old | sed -nE 's/.*reconnect uri=([^ ]*) slot=(.*)/\1\n\2/p'
}
# Parts of them may stand there, too: an address without its scheme, the host alone, a password behind a name.
names 2>/dev/null | tr -d '\r' | sed 's/ *$//' >"$work/full"
sed 's|^[a-zA-Z-]*://||; s|/.*||; p; s/.*@//; p; h; s/:[^:]*$//; p; g; s/.*://' "$work/full" | cat "$work/full" - |
    awk 'length > 2 && !seen[tolower($0)]++ { print length, tolower($0) }' | sort -rn | cut -d ' ' -f 2- >"$work/names"

without_secrets() {
    sed -E '
        s#[A-Za-z][A-Za-z0-9+.-]*://[^][ "'\''<>()]*#(removed)#g
        s#\[[0-9A-Fa-f]*:[0-9A-Fa-f:.]+\](:[0-9]+)?#(removed)#g
        s#([0-9]{1,3}\.){3}[0-9]{1,3}(:[0-9]+)?#(removed)#g
        s#(localhost|[A-Za-z0-9-]+(\.[A-Za-z0-9-]+)+):[0-9]{4,5}#(removed)#g
        s#([Pp]assword[^ :=]* *[:=] *).*#\1(removed)#' |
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

for file in vek-ap.log vek-ap.log.old *.log vek-ap-crash.txt controls.ini; do  # a link may lead to anything
    [ ! -f "$file" ] || [ -L "$file" ] || without_secrets <"$file" >"$work/$name/$file"
done
[ ! -f config.ini ] || [ -L config.ini ] || awk '/^ *\[/ { isRoom = /\[Connection\]/ } !isRoom' config.ini | without_secrets >"$work/$name/config.ini"

if [ -z "$(ls "$work/$name")" ]; then
    echo "There is nothing to pack yet: start the game once." >&2
    exit 1
fi
tar -czf "$work/$name.tar.gz" -C "$work" "$name"
cp "$work/$name.tar.gz" "$place/"
echo "Packed: $place/$name.tar.gz"
tar -tzf "$place/$name.tar.gz" | sed -n 's|.*/\(..*\)|  \1|p'
