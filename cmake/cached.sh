#!/bin/sh
# Compiles by way of ccache. It would take an older precompiled header for a part of the new one and so never find it, or
# one whose headers had other comments, which then fits none of the files that use it: it must look at the headers as
# they are, not at what the preprocessor leaves of them.
for argument; do
    case $argument in *.gch) rm -f "$argument" && export CCACHE_DEPEND=1 ;; esac
done
exec "$@"
