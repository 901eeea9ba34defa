"""Shares out what is to be made among the processors."""
import os
import subprocess
import sys


def wanted():
    """The names after "--", or nothing: then all is made."""
    return sys.argv[sys.argv.index("--") + 1 :] if "--" in sys.argv else []


def share_out(script, shares):
    """Runs the script once for each share of names; tells whether one of them failed."""
    command = [sys.argv[0], "-b", "--factory-startup", "-P", script, "--"]
    alone = os.environ | {"OPENBLAS_NUM_THREADS": "1"}
    running = [subprocess.Popen(command + share, env=alone) for share in shares if share]
    return any([process.wait() for process in running])


def make_all(script, folder, make, names):
    """Tells whether something failed."""
    folder.mkdir(parents=True, exist_ok=True)
    for name in wanted():
        make(folder, name)
    count = os.cpu_count() or 1
    return not wanted() and share_out(script, [list(names)[i::count] for i in range(count)])
