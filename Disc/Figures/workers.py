"""Shares out what is to be made among the processors."""
import difflib
import os
import subprocess
import sys


def wanted(known):
    """The names after "--", or nothing: then all is made."""
    names = sys.argv[sys.argv.index("--") + 1 :] if "--" in sys.argv else []
    if unknown := [name for name in names if name not in known]:
        near = [other for name in unknown for other in difflib.get_close_matches(name, known, cutoff=0.4)]
        sys.exit(f"There is no row for {', '.join(unknown)}; near it are {', '.join(near) or 'none'}")
    return names


def share_out(script, shares):
    """Runs the script once for each share of names; tells whether one of them failed."""
    command = [sys.argv[0], "-t", "1", "-b", "--factory-startup", "--python-exit-code", "1", "-P", script, "--"]
    alone = os.environ | {"OPENBLAS_NUM_THREADS": "1"}
    running = [subprocess.Popen(command + share, env=alone) for share in shares if share]
    return any([process.wait() for process in running])


def make_all(script, folder, make, names):
    """Tells whether something failed."""
    folder.mkdir(parents=True, exist_ok=True)
    only = wanted(names)
    for name in only:
        make(folder, name)
    count = os.cpu_count() or 1
    return not only and share_out(script, [list(names)[i::count] for i in range(count)])
