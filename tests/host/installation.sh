#!/usr/bin/env bash
# Installs the library, looks at it from outside, and builds and runs the examples against it as a host would.
# Arguments: the source folder, the build folder, the C++ compiler.
set -euo pipefail
source=$1 build=$2 compiler=$3
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
fail() { echo "$1" >&2; exit 1; }

cmake --install "$build" --prefix "$work/prefix" >/dev/null
library=$(find "$work/prefix" -name libkxOrvexCollisionChecker.so)
headers=$work/prefix/include/kxOrvexCollisionChecker

nm --dynamic --defined-only --demangle "$library" >"$work/symbols"
if grep -E '\b(boost|Wm5|OpenMesh)::|^[^<(]*\b(prof|cc|convex|platform|mmedia)::|\bqh_' "$work/symbols"; then
    fail "These inner symbols are exported."
fi
if grep -E '^[0-9a-f]+ u ' "$work/symbols"; then
    fail "These symbols keep the library from being unloaded."
fi
if readelf --dynamic "$library" | grep -E 'NEEDED.*lib(X11|GL|av|swscale|freetype|fontconfig|SOIL|gif)'; then
    fail "A host that only checks collisions would have to load these."
fi
if grep -rE '#include <.*[./]' "$headers" | grep -vE '<std[a-z]*\.h>'; then
    fail "A host would need these headers."
fi

# Whatever the headers declare can be called. The linker tells what their inline functions lack. The compiler lists the
# symbols of all others for Ada, of all languages.
(cd "$headers" && find . -name '*.h' -printf '#include "%P"\n' && echo 'int main() {}') >"$work/all.cpp"
check_declarations() {
    mkdir "$work/declared"
    # A host may want all warnings, and stop at one.
    (cd "$work/declared" && "$compiler" -std=c++20 -D_GLIBCXX_ASSERTIONS -fkeep-inline-functions -fdump-ada-spec \
        -Wall -Wextra -Wconversion -Wsign-conversion -Woverloaded-virtual -Werror \
        -I "$headers" -c ../all.cpp -o ../all.o)
    "$compiler" "$work/all.o" "$library" -o "$work/all"
    grep -oh '_Z[^"]*' "$work"/declared/*.ads | LC_ALL=C sort -u >"$work/declared.txt"
    (nm --defined-only "$work/all.o" && nm --dynamic --defined-only "$library") | awk '{ print $3 }' | LC_ALL=C sort -u |
        LC_ALL=C comm -23 "$work/declared.txt" - | c++filt | sort -u |
        perl "$source/tests/host/undefined.pl" "$headers" "$work/symbols" >"$work/undefined"
    if [ -s "$work/undefined" ]; then
        cat "$work/undefined"
        fail "A host can't call these functions."
    fi
}
check_declarations & # It takes as long as all the others.
declarations=$!

# A host that lays out the classes of the standard library otherwise is refused before that can do harm. The one header
# that it can include tells it why.
export XDG_CONFIG_HOME=$work
cat >"$work/check.cpp" <<'END'
#include "misc/settings/kxCompatibilityChecker.h"
#include <exception>
int main()
try { misc::kxCompatibilityChecker().Check(false); }
catch (const std::exception&) { return 1; }
END
is_compatible() {
    "$compiler" -std=c++20 -D$1 -I "$headers" "$work/check.cpp" "$library" -Wl,-rpath,"${library%/*}" -o "$work/check"
    "$work/check"
}
is_compatible _GLIBCXX_ASSERTIONS || fail "A host with assertions is refused."
for setting in _GLIBCXX_DEBUG _GLIBCXX_USE_CXX11_ABI=0; do
    if is_compatible $setting ||
        "$compiler" -std=c++20 -D$setting -Wfatal-errors -fsyntax-only -I "$headers" "$work/all.cpp" 2>/dev/null; then
        fail "A host with $setting would crash."
    fi
done

sed -n '/^```cpp/,/^```$/{/^```/d;p}' "$source/README.md" >"$work/readme.cpp"
"$compiler" -std=c++20 -I "$headers" "$work/readme.cpp" "$library" -Wl,-rpath,"${library%/*}" -o "$work/readme"
[ "$("$work/readme")" = collision ] || fail "The README's program finds no collision."

# The other code to copy: each block of docs/hosts.md becomes a function, and so do the calls in MillingTools.h.
{
    printf '#include "%s"\n' cadcam/toolparts/DefaultToolParts.h kxOrvexCollisionChecker/kxOrvexCollisionChecker.h \
        mmedia/debug/kxDebugGLView.h
    grep '^#include' "$source/docs/hosts.md"
    awk '/^```/ { inside = /cpp/; print inside ? "void Block" ++n arguments " {{" : "}}"; next }
        inside && !/^#include/' arguments='(kxOrvexCollisionChecker& checker, cadcam::kxTMesh<float> mesh)' \
        <(sed -n '/^```cpp/,/^```$/p' "$source/docs/hosts.md")
    echo 'using namespace cadcam;'
    echo 'void Mills(kxTool::Holder holder, kxTool::Arbor arbor, measures::Units units) {'
    sed -n '/^\/\/\/     using enum/,/^\/\/\/$/s|^///||p' "$headers/cadcam/tools/revolved/MillingTools.h"
    cat <<'    END'
    }
    int main(int, char** arguments)
    {
        constexpr auto units = measures::Units::METRIC;
        Mills(CreateHolderFromCylinder(40, 50, units), kxTool::Arbor(units), units);
        kxOrvexCollisionChecker checker(0.01, 0, false, arguments[1]);
        Block1(checker, kxTMesh<float>(units));
        try { checker.AddCollisionPair(L"T1", L"vice"); }
        catch (const misc::kxException&) {}
        checker.AddCollisionPair(L"T1", L"clamp");
        return checker.CheckCollision() ? 0 : 1;
    }
    END
} >"$work/hosts.cpp"
"$compiler" -std=c++20 -I "$headers" "$work/hosts.cpp" "$library" -Wl,-rpath,"${library%/*}" -o "$work/hosts"
"$work/hosts" "$work/refused.log" || fail "The mill of docs/hosts.md is free."

cmake -S "$source/examples" -B "$work/examples" -G Ninja -DCMAKE_PREFIX_PATH="$work/prefix" >/dev/null
cmake --build "$work/examples"
"$work/examples/convex"
"$work/examples/machine" "$work/machine.log" | tee "$work/output"
for finding in "comes within" "hits" "passes through"; do
    grep -q "$finding" "$work/output" || fail "The example doesn't say: $finding"
done
"$work/examples/replay" "$work/machine.log" | tee "$work/report"
grep -q "^$(grep -o '^[0-9]* checks' "$work/output") " "$work/report" || fail "The replay has lost checks."
grep -q "Holder Part) hits clamp" "$work/report" || fail "The replay misses the collision."
"$work/examples/replay" "$work/refused.log" | tee "$work/report"
grep -q "refused: .*, at check 0$" "$work/report" && grep -q "T1 hits clamp, at check 1$" "$work/report" ||
    fail "The replay ends at the refused call."

# The settings file beside the executables wins over their argument. It names the log that is replayed, too.
echo "logFile = $work/chosen.log" >"$work/examples/kxOrvexCollisionChecker.ini"
"$work/examples/machine" "$work/overruled.log" >/dev/null
[ ! -e "$work/overruled.log" ] && cmp "$work/machine.log" "$work/chosen.log" || fail "The settings file isn't heard."
flock "$work/chosen.log" "$work/examples/machine" >/dev/null
cmp "$work/machine.log" "$work/chosen-2.log" || fail "A checker doesn't give way to the one that has the log."
truncate --size=-4 "$work/chosen.log" "$work/machine.log"
if "$work/examples/replay" "$work/chosen.log" >/dev/null 2>&1; then
    fail "A log without its end passes for whole."
fi
"$work/examples/replay" "$work/chosen-2.log" >/dev/null
cmp "$work/machine.log" "$work/chosen.log" || fail "A replay has overwritten its log, or that log's neighbour."

wait $declarations
