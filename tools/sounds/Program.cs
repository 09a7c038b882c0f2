using System.Diagnostics;
using Tools.Sounds;

// Makes the game's music, ambiences and effects anew, all of them or those that the arguments name:
//   dotnet run -c Release --project tools/sounds -- bolt_shot enemy_hit
// Each has its recipe in effects/ or music/. The recordings of one effect stand one after the other in its file.
const double Fine = 6;
var content = FindContent();
var folder = Path.Combine(content, "sound");
var isAsked = (string name) => args.Length == 0 || args.Contains(name);
var known = SoundEffects.All.Keys.Concat(Ambience.All.Keys).Concat(Music.All.Keys).ToHashSet();
foreach (var unknown in args.Except(known))
    Console.Error.WriteLine($"There is no recipe for {unknown}.");

// As ./play sets up what it needs.
var setup = new ProcessStartInfo("bash", ["-c", "source tools/machine.sh; need_system oggenc=vorbis-tools"])
{
    WorkingDirectory = Path.GetDirectoryName(content),
};
using (var machine = Process.Start(setup)!)
{
    machine.WaitForExit();
    if (machine.ExitCode != 0)
        return 1;
}

foreach (var (name, compose) in Music.All.Where(piece => isAsked(piece.Key)))
    Write("music", name, SoundFile.Encode(compose().Render(), Fine, name));
foreach (var name in Ambience.All.Keys.Where(isAsked))
    Write("ambience", name, SoundFile.Encode(Ambience.Make(name), Ambience.Quality, name));
Parallel.ForEach(SoundEffects.All.Keys.Where(isAsked), name =>
{
    var recordings = SoundEffects.Make(name).ToList();
    Write("effects", name, [.. recordings.SelectMany((wave, i) =>
        SoundFile.Encode(wave, Fine, recordings.Count > 1 ? $"{name}-{i + 1}" : name))]);
});
return args.All(known.Contains) ? 0 : 1;

void Write(string kind, string name, byte[] file)
{
    File.WriteAllBytes(Path.Combine(folder, kind, $"{name}.ogg"), file);
    Console.WriteLine(name);
}

static string FindContent()
{
    var folder = AppContext.BaseDirectory;
    while (!Directory.Exists(Path.Combine(folder, "content", "sound")))
        folder = Path.GetDirectoryName(folder) ?? throw new DirectoryNotFoundException("There is no content folder above this program.");
    return Path.Combine(folder, "content");
}
