"""Shares out what is to be made among the processors."""
import os
import subprocess
import sys

from files import write_formats


def wanted():
    """The names after "--", or nothing: then all is made."""
    return sys.argv[sys.argv.index("--") + 1 :] if "--" in sys.argv else []


def share_out(script, shares, folder):
    """Runs the script once for each share of names, and ends with it."""
    command = [sys.argv[0], "-b", "--factory-startup", "-P", script, "--"]
    alone = os.environ | {"OPENBLAS_NUM_THREADS": "1"}
    running = [subprocess.Popen(command + share, env=alone) for share in shares if share]
    failed = any([process.wait() for process in running])
    write_formats(folder)
    return failed


def make_all(script, folder, make, names):
    folder.mkdir(parents=True, exist_ok=True)
    if not wanted():
        count = os.cpu_count() or 1
        sys.exit(share_out(script, [list(names)[i::count] for i in range(count)], folder))
    for name in wanted():
        make(folder, name)
    write_formats(folder)
