#!/usr/bin/env bash
# Prints each include that points up in the order of folders.txt, and fails if there is one.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/../.."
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
    END { exit bad }' folders.txt -
