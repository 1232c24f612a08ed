#!/bin/sh
# cached.sh CCACHE COMPILER ARGUMENT...: compiles through ccache. Checkouts in different folders share one cache.
set -e
home=${0%/cmake/*}
export CCACHE_BASEDIR="$home" CCACHE_NOHASHDIR=1 CCACHE_INODECACHE=1

# ccache ignores the date and the macros of a precompiled header, and compares its content by its .sum.
export CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime CCACHE_PCH_EXTSUM=1

# Every checkout compiles its own precompiled headers, as they contain paths.
header=
case $* in *" -x c++-header "*) header=yes && shift ;; esac

# ninja misreads & and ' in a list of dependencies, and ccache misreads spaces. So a folder with such a name shares
# nothing, and its lists get relative paths.
odd=
case $home in *[!A-Za-z0-9/._-]*) odd=yes && export CCACHE_NAMESPACE="$home" ;; esac

[ "$header$odd" ] || exec "$@"
"$@"
while [ "$1" != -o ]; do shift; done
if [ "$odd" ]; then
    pattern=$(printf %s "$home/" | sed 's/[^A-Za-z0-9/]/\\\\*./g') # the compiler escapes some characters
    sed -i "s|$pattern|$(realpath --relative-to=. "$home")/|g" "$2.d"
fi
[ -z "$header" ] || sed 's/^[^:]*://; s/\\$//' "$2.d" | xargs cat | sha256sum >"$2.sum"
