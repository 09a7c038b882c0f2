using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;
using System.Text.Unicode;
using Engine.Content;
using Engine.Machine;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Tools;

/// <summary>The authored files with their headers, and what is wrong with them.</summary>
public sealed partial class ContentFolder
{
    /// <summary>Beside a file that has no place for a header of its own stands one with this ending.</summary>
    public const string HeaderEnding = ".meta";

    /// <summary>Files that aren't packed: they are built into the engine, or only the tools and authors read them.</summary>
    private static readonly string[] Foreign = ["shaders/", "models/palette.json", "README.md", AwaitedAssets.FileName, SlotNames.FileName];

    /// <summary>Without the hidden files, which editors keep beside those that are open.</summary>
    private static readonly EnumerationOptions Everywhere =
        new() { RecurseSubdirectories = true, IgnoreInaccessible = false, AttributesToSkip = FileAttributes.Hidden };

    /// <summary>The numbers from here on are given, and those below by authors.</summary>
    public const int FirstNumber = 1 << 24;

    private readonly bool _complete;
    private readonly SlotNames _slots;
    private readonly UnitNumbers _numbers;
    private readonly Dictionary<string, AssetSource> _byKey = new(StringComparer.Ordinal);

    public ContentFolder(string root, bool complete)
    {
        Root = root;
        _complete = complete;
        Awaited = new(Path.Combine(root, AwaitedAssets.FileName));
        _slots = new(root);
        _numbers = new(root);
        var maps = new List<string>();
        foreach (var path in Directory.GetFiles(root, "*", Everywhere).Order(StringComparer.Ordinal))
        {
            var file = Path.GetRelativePath(root, path).Replace('\\', '/');
            if (file.EndsWith(LevelConverter.Extension, StringComparison.Ordinal)
                || file.EndsWith(CityConverter.Extension, StringComparison.Ordinal))
                maps.Add(file);
            else if (!file.EndsWith(HeaderEnding, StringComparison.Ordinal) && !Array.Exists(Foreign, file.StartsWith))
                Try(file, () => Add(file));
        }
        // They name most units, which may be missing because their files can't be read.
        if (Problems.Count > 0)
            return;
        DrawWays(maps.FindAll(map => map.EndsWith(LevelConverter.Extension, StringComparison.Ordinal)));
        foreach (var map in maps)
        {
            Try(map, () =>
            {
                var bytes = File.ReadAllBytes(Path.Combine(root, map));
                MapConverter converter = map.EndsWith(CityConverter.Extension, StringComparison.Ordinal)
                    ? new CityConverter(this, map, bytes)
                    : new LevelConverter(this, map, bytes);
                foreach (var made in converter.Convert())
                    Add(made);
            });
        }
        Try("tables/CardBaseInfo.csv", () => HandCards.Make(this).ToList().ForEach(Add));
        foreach (var config in Assets.FindAll(source => source.Id == null && source.AssetType.IsAssignableTo(typeof(ConfigAsset))))
            config.Id = GetNumber(config.Guid);
        Add(MakeManifest());
    }

    public string Root { get; }
    public List<AssetSource> Assets { get; } = [];

    /// <summary>The records of all assets, each behind those inside it, and where they stand.</summary>
    public IEnumerable<(object Record, AuthoredValue Place)> Records => Assets.SelectMany(source => source.Records);

    public List<string> Problems { get; } = [];
    public AwaitedAssets Awaited { get; }

    public AssetSource? Find(string key) => _byKey.GetValueOrDefault(key);

    /// <summary>Finds an asset that can be used where one of this type belongs.</summary>
    public AssetSource? Find(string key, Type type) => Find(key) is { } found && found.Fits(type) ? found : null;

    /// <summary>What a message says about an asset that isn't there or doesn't fit. It only suggests what would be accepted.</summary>
    public string Miss(string key, Type type, string kind = "asset")
    {
        if (Find(key) is { } other)
            return $"{key} is a {other.AssetType.Name} and no {type.Name}";
        var known = _byKey.Where(pair => pair.Value.Fits(type)).Select(pair => pair.Key).ToList();
        var name = key[(key.LastIndexOf('/') + 1)..];
        if (key.StartsWith("picture/", StringComparison.Ordinal) && Find(name, typeof(GameObject)) != null)
            return $"there is no {kind} {key}: the model {name} has no picture yet";
        var namesake = known.Find(fitting => fitting[(fitting.LastIndexOf('/') + 1)..] == name);
        return $"there is no {kind} {key}{(namesake == null ? Spelling.Suggest(key, known) : $"; is it {namesake}?")}";
    }

    /// <summary>Notes what is wrong with a file, once, and goes on, so that one look finds everything.</summary>
    public void Try(string file, Action action)
    {
        try { action(); }
        catch (Exception exception)
        {
            var problem = Explain(file, exception).Message;
            // A fault in a style shows in every screen that has it.
            var cause = problem[Math.Max(problem.IndexOf(", as ", StringComparison.Ordinal), 0)..];
            // What is made of a file that has a fault has it, too.
            var origin = file[..Math.Max(file.LastIndexOf('/'), 0)] + ":";
            if (!Problems.Exists(known =>
                known.EndsWith(cause, StringComparison.Ordinal) || known.StartsWith(origin, StringComparison.Ordinal)))
                Problems.Add(problem);
        }
    }

    /// <summary>Names the file where its reader met something unforeseen.</summary>
    public static ContentException Explain(string file, Exception exception)
    {
        var cause = exception.GetBaseException();
        return exception as ContentException ?? new($"{file}: {cause.GetType().Name}: {cause.Message}", exception);
    }

    private void Add(string file)
    {
        var kind = AssetKind.Find(Path.GetExtension(file))
            ?? throw new ContentException($"{file}: there is no kind of asset for {Path.GetExtension(file)} files, "
                + $"but {string.Join(", ", AssetKind.Extensions)}");
        var source = new AssetSource(file, kind, File.ReadAllBytes(Path.Combine(Root, file)));
        var header = ReadHeader(source);
        source.Guid = header["$guid"]?.AsText() ?? GiveGuid(source);
        source.Address = header["$address"]?.AsText() ?? source.Address;
        source.Id = header["$id"]?.AsNumber<int>();
        if (!GuidPattern().IsMatch(source.Guid))
            throw header.Error($"$guid must have 32 hexadecimal digits in lower case, not '{source.Guid}'");
        if (header["$type"] is { } type && kind is RecordKind)
            source.AssetType = TypeTable.Find(type);
        if (kind is RecordKind)
            source.Bytes = _numbers.Resolve(_slots.Resolve(source.Bytes, file), file, source.Id);
        Add(source);
    }

    private void Add(AssetSource source)
    {
        if (!_byKey.TryAdd(source.Guid, source))
            throw new ContentException($"{source}: {_byKey[source.Guid]} has the same GUID, which a copy must lose: {source.Guid}");
        if (!_byKey.TryAdd(source.Address, source))
        {
            var other = _byKey[source.Address];
            var hint = SuggestAddress(source.Kind.HasHeader ? other : source);
            throw new ContentException($"{source}: {other} has the same address: {source.Address}{hint}");
        }
        Assets.Add(source);
    }

    /// <summary>Ends a message about a picture or a sound that goes by the name of its file alone, as it does without a header.</summary>
    private static string SuggestAddress(AssetSource source)
    {
        var folder = Path.GetFileName(Path.GetDirectoryName(source.File)!).TrimEnd('s');
        return source.Kind.HasHeader || source.Address.Contains('/') ? ""
            : $"; {source}{HeaderEnding} needs another \"$address\", such as {folder}/{source.Address}";
    }

    /// <summary>The ways of levels are drawn into their places where the content is to be completed.</summary>
    private void DrawWays(List<string> levels)
    {
        var ways = new WayTiles(this);
        var before = Problems.Count;
        foreach (var level in levels)
            Try(level, () => ways.Add(AuthoredValue.Parse(File.ReadAllBytes(Path.Combine(Root, level)), level)));
        // A level that can't be read would leave its ways out.
        if (Problems.Count > before)
            return;
        foreach (var (place, text) in ways.FindChanges())
        {
            if (!_complete)
            {
                Problems.Add($"{place}: its tiles don't show the ways of its levels. ./play draws them.");
                continue;
            }
            place.Bytes = Encoding.UTF8.GetBytes(text);
            AtomicFile.Write(Path.Combine(Root, place.File), place.Bytes);
        }
    }

    private AuthoredValue ReadHeader(AssetSource source)
    {
        if (source.Kind.HasHeader)
            return source.Kind.ReadHeader(source.Bytes, source.File);
        var beside = Path.Combine(Root, source.File + HeaderEnding);
        var header = AuthoredValue.Parse(File.Exists(beside) ? File.ReadAllBytes(beside) : "{}"u8.ToArray(), source.File + HeaderEnding)
            .AsRecord();
        return header.Items.Find(item => !RecordReader.IsHeader(item.Name)) is { } unknown
            ? throw unknown.Error("a header has no such field")
            : header;
    }

    private string GiveGuid(AssetSource source)
    {
        if (!_complete)
            throw new ContentException($"{source.File}: the asset has no GUID yet. ./play gives it one.");
        var guid = Guid.NewGuid().ToString("N");
        WriteHeader(source, "$guid", $"\"{guid}\"");
        return guid;
    }

    /// <summary>
    /// Config assets are named by numbers, too. Those that no table names have theirs from the GUID, above all others, so that two authors
    /// never give the same.
    /// </summary>
    private static int GetNumber(string guid) => FirstNumber + (int)(Convert.ToUInt32(guid[..8], 16) % (int.MaxValue - FirstNumber));

    /// <summary>Makes the asset that lists the ids of all config assets.</summary>
    private AssetSource MakeManifest()
    {
        var elements = Assets.FindAll(source => source.Id != null).ConvertAll(source => new { Key = source.Guid, source.Id });
        var record = new Dictionary<string, object> { ["$type"] = nameof(IDAssetMapAsset), [nameof(IDAssetMapAsset.elements)] = elements };
        return new("ConfigsManifest.json", AssetKind.Find(".json")!, JsonSerializer.SerializeToUtf8Bytes(record))
        {
            Guid = Convert.ToHexStringLower(MD5.HashData("ConfigsManifest"u8)),
            AssetType = typeof(IDAssetMapAsset),
        };
    }

    private void WriteHeader(AssetSource source, string field, string value)
    {
        var file = source.File + (source.Kind.HasHeader ? "" : HeaderEnding);
        var path = Path.Combine(Root, file);
        var old = File.Exists(path) ? File.ReadAllBytes(path) : "{\n}\n"u8.ToArray();
        // Its comments would be lost.
        if (!Utf8.IsValid(old))
            throw new ContentException($"{file}: this is no text in UTF-8");
        var text = Encoding.UTF8.GetString(old).TrimStart('\uFEFF');
        var bytes = Encoding.UTF8.GetBytes(source.Kind.AddToHeader(text, field, value));
        AtomicFile.Write(path, bytes);
        if (source.Kind.HasHeader)
            source.Bytes = bytes;
    }

    [GeneratedRegex("^[0-9a-f]{32}$")]
    internal static partial Regex GuidPattern();
}
