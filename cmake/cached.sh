#!/bin/sh
# Compiles by way of ccache, which would take an older precompiled header for a part of the new one and so never find it.
for argument; do
    case $argument in *.gch) rm -f "$argument" ;; esac
done
exec "$@"
