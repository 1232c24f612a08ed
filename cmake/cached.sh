#!/bin/sh
# cached.sh CCACHE COMPILER ARGUMENT...: compiles through ccache. Checkouts in different folders share one cache.
set -e
export CCACHE_BASEDIR="${0%/cmake/*}" CCACHE_NOHASHDIR=1 CCACHE_INODECACHE=1

# ccache ignores the date and the macros of a precompiled header, and compares its content by its .sum.
export CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime CCACHE_PCH_EXTSUM=1
case $* in *" -x c++-header "*) ;; *) exec "$@" ;; esac

# Every checkout compiles its own precompiled headers, as they contain paths.
shift
"$@"
while [ "$1" != -o ]; do shift; done
sed 's/^[^:]*://; s/\\$//' "$2.d" | xargs cat | sha256sum >"$2.sum"
