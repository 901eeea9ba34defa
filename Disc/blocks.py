"""Blocks in plain colours, of which worlds are built where something is tried out."""
from modelling import File


def block(low, high, colour):
    """Triangles as rows of (point, colour), each side as bright as it would be in the sun."""
    rows = []
    for axis, light in ((0, 0.7), (1, 1.0), (2, 0.85)):
        u, v = (axis + 1) % 3, (axis + 2) % 3
        for end, order in ((high, (0, 1, 2, 0, 2, 3)), (low, (0, 3, 2, 0, 2, 1))):
            corners = []
            for a, b in ((low, low), (high, low), (high, high), (low, high)):
                point = [0.0] * 3
                point[axis], point[u], point[v] = float(end[axis]), float(a[u]), float(b[v])
                corners.append(point)
            rows += [(corners[i], [part * light for part in colour]) for i in order]
    return rows


def write_blocks(path, rows, parts=()):
    """A model; parts are nodes of their own: their names, places and rows."""
    file = File()

    def mesh(rows):
        colours = [[*(round(65535 * part) for part in colour), 65535] for _, colour in rows]
        attributes = {
            "POSITION": file.add([point for point, _ in rows], "VEC3", with_range=True),
            "COLOR_0": file.add(colours, "VEC4", "H", normalised=True),
        }
        return {"primitives": [
            {"attributes": attributes, "indices": file.add(range(len(rows)), "SCALAR", "H"), "material": 0}]}

    nodes = [{"name": path.stem, "mesh": 0}]
    if parts:
        nodes[0]["children"] = list(range(1, len(parts) + 1))
    nodes += [{"name": name, "mesh": i + 1, "translation": place} for i, (name, place, _) in enumerate(parts)]
    file.write(path, {
        "scene": 0, "scenes": [{"nodes": [0]}], "nodes": nodes,
        "meshes": [mesh(rows), *(mesh(rows) for _, _, rows in parts)], "materials": [{"name": "colours"}]})
