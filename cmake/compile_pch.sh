#!/bin/sh
# Compiles a precompiled header and leaves its checksum beside it. ccache reads that for each file that uses the
# header, in place of a hundred megabytes.
"$@" || exit
while [ $# -gt 1 ]; do
    [ "$1" = -o ] && output=$2
    shift
done
case $output in *.gch) sha256sum <"$output" >"$output.sum" ;; esac
