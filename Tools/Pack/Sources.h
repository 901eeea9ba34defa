// The files that people write and draw, and what each becomes in a package.
#pragma once

#include <filesystem>
#include <vector>

#include "Tools/Pack/PackageWriter.h"

// All files of a folder. The end of a file's name tells its kind; the rest is the entry's name:
//   girl.glb              actor "girl"
//   park.set.glb          set "park": a large model, drawn part by part
//   ground.collision.glb  collision mesh "ground", to walk on and bump into; its materials name the surfaces (see
//                         GltfCollision.h). {follows nodes: true}: each of its nodes follows that of an actor
//   girl.bodies.yaml      bodies and joints "girl", which fall, hang or swing (see BodiesSource.h)
//   title.png             texture "title"
//   logo.splash.png       splash picture "logo"
//   park.light.png        light matrix "park": its cells from above; {floors: 2}: one floor below the other
//   small.font.yaml       font "small": {font: FILE, size: PIXELS, characters: "ÄÖÜ..."}
//   song.subtitles.yaml   subtitles "song", in their order:
//                         {at: SECONDS, for: SECONDS, text: KEY, colour: [R, G, B, A]}
//   texts.uk.text.yaml    string table "texts.uk": keys with their texts (see TextSource.h);
//                         texts.uk+shops.text.yaml adds to it
//   bell.wav              sample "bell.wav"; the game knows sounds by their names with the ending
//   song.stream.wav       stream "song.wav", read from the disc while it plays
//   steps.bank.yaml       sounds made of samples, each by a name of its own (see SoundSources.h)
//   line.lips.yaml        how a mouth moves to the stream "line.wav"
//   shops.gcp             a package within the package, known by its name with the ending
// What lies in a folder of its own is known as "FOLDER\NAME".
// A file package.yaml beside them may say more of each: "NAME.png: {SETTING: VALUE}", or of all whose names begin
// alike: "NAME_*.glb: {...}". A link of which it says nothing has the settings of the file that it leads to. "like:
// city": the package has all that "city" has, beside its own, and "NAME_*" means those things, too. "with: [city,
// park]": it has all that these have, just as they have it. Errors name the file (std::runtime_error).
std::vector<PackedEntry> ReadPackageFolder(const std::filesystem::path& folder);
