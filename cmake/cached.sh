#!/bin/sh
# cached.sh CCACHE COMPILER ARGUMENT...: compiles by way of ccache. Checkouts in different folders share one cache.
set -e
export CCACHE_BASEDIR="${0%/cmake/*}" CCACHE_NOHASHDIR=1 CCACHE_INODECACHE=1

# The date and the macros of a precompiled header don't matter to the cache: it compares what is in it, by its .sum.
export CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime CCACHE_PCH_EXTSUM=1
case $* in *" -x c++-header "*) ;; *) exec "$@" ;; esac

# Every checkout makes its own, for it says where its parts stand.
shift
"$@"
while [ "$1" != -o ]; do shift; done
sed 's/^[^:]*://; s/\\$//' "$2.d" | xargs cat | sha256sum >"$2.sum"
