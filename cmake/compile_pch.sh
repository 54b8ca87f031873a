#!/bin/sh
# Compiles a precompiled header and leaves a checksum of all that went into it beside it. ccache reads that for each
# file that uses the header, in place of a hundred megabytes that differ from one compilation to the next.
"$@" || exit
version=$(c++ --version)
while [ $# -gt 1 ]; do
    case $1 in
        -o) output=$2 ;;
        -MF) list=$2 ;;
    esac
    shift
done
case $output in
    *.gch) { echo "$version"; tr -d '\\' <"$list" | tr ' ' '\n' | grep '^/usr' | sort -u | xargs cat; } |
               sha256sum >"$output.sum" ;;
esac
