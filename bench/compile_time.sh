#!/bin/bash
# What the registration of a class with 40 members adds to compiling its file, against at most one second.
# Uses the compiler and flags of a configured build: bench/compile_time.sh [build/release]
set -e
build=$(cd "${1:-$(dirname "$0")/../build/release}" && pwd)
folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT

{
    echo '#include "engine/objects/Action.h"'
    echo '#include "engine/objects/SceneObject.h"'
    echo '#include "engine/objects/Register.h"'
    echo 'class Sample : public Component { REGISTERED(Sample) public:'
    for i in 0 1 2 3; do
        echo "float f$i = 0; int i$i = 0; std::string s$i; Vector3 v$i; std::vector<int> l$i; Ref<Component> r$i;"
        echo "const std::string& text$i() const { return s$i; } void setText$i(const std::string& t) { s$i = t; }"
        echo "int Count$i(int a, float b) { return a + int(b); } void Move$i(Vector3 by) { v$i += by; }"
        echo "Action<int> onDone$i;"
    done
    echo '};'
    echo '#ifdef REGISTRATION'
    echo 'REGISTER(Sample, Component) {'
    for i in 0 1 2 3; do
        for field in f i s v l r; do echo "c.Field<&Sample::$field$i>(\"$field$i\");"; done
        echo "c.Property<&Sample::text$i, &Sample::setText$i>(\"text$i\");"
        echo "c.Operation<&Sample::Count$i>(\"Count$i\", {std::int64_t(1), 0.5});"
        echo "c.Operation<&Sample::Move$i>(\"Move$i\");"
        echo "c.Callback<&Sample::onDone$i>(\"onDone$i\");"
    done
    echo '}'
    echo '#else'
    echo 'const Class& Sample::StaticClass() { return Component::StaticClass(); } Sample sample;'
    echo '#endif'
} > "$folder/Sample.cpp"

# Any file of the project gives the flags, with the precompiled header among them.
command=$(sed -n 's/^ *"command": "\(.*\) -o [^ ]*Curve.cpp.o -c .*",$/\1/p' "$build/compile_commands.json" | head -1)

# Milliseconds of the processor, the fastest of seven: a busy machine only ever adds.
TIMEFORMAT=%U
fastest() {
    for round in 1 2 3 4 5 6 7; do
        { time (cd "$build" && eval "$command $1 -o $folder/Sample.o -c $folder/Sample.cpp"); } 2>&1
    done | tr -d . | sort -n | head -1 | sed 's/^0*//'
}

without=$(fastest)
with=$(fastest -DREGISTRATION)
echo "$with ms with the registration, $without ms without: $((with - without)) ms more, at most 1000"
[ $((with - without)) -le 1000 ]
