#!/usr/bin/env bash
# What a compiler does not see: includes that point up in the order of folders.txt, callbacks that outlive their object,
# and sources that `clang-format -i` would change. Prints each, and fails if there is one.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/../.."
bad=0

# Scripts can keep what such a member holds: {this, &Class::Member} and Action<>(this, ...) know when it is gone.
if grep -rnE --include='*.cpp' 'on[A-Z][A-Za-z0-9]*\)? = \[(this|&)' client/{gui,scene,avatar,world,fight,story,minigame}; then
    echo "These callbacks do not name their owner; write {this, &Class::Member}"
    bad=1
fi

unformatted=$(find engine client app tools tests bench -name '*.h' -o -name '*.cpp' |
    xargs -P 8 -n 40 clang-format --dry-run -Werror 2>&1 | grep 'error:' | cut -d: -f1,2 | sort -u || true)
if [ -n "$unformatted" ]; then
    echo "$unformatted"
    echo "These files are not formatted as .clang-format says; mend them with: clang-format -i FILE"
    bad=1
fi

grep -rHo --include='*.h' --include='*.cpp' '^#include "\(engine\|client\|app\|tools\|tests\)/[^"]*"' engine client |
    sed 's/:#include "/ /; s/"$//' |
    awk '
    # A place in the order: the folder counts thousands, the room ones.
    function place(file,    part, folder) {
        split(file, part, "/")
        folder = part[1] "/" part[2]
        if (!(folder in rank))
            return 1e9
        return rank[folder] + ((folder "/" part[3]) in room ? room[folder "/" part[3]] : 999)
    }
    NR == FNR {
        if ($0 ~ /^(#|$)/) next
        rank[$1] = 1000 * ++folders
        for (i = 2; i <= NF; ++i) room[$1 "/" $i] = i
        next
    }
    place($1) == 1e9 { print $1 ": its folder is missing in folders.txt"; bad = 1; next }
    place($2) > place($1) { print $1 " includes " $2 ", which stands above it"; bad = 1 }
    END { exit bad }' folders.txt - || bad=1
exit $bad
