/*
 * Packs each table's source into bytes once, then measures how long it takes to read them all
 * back. Pack pairs each wrapper with its packed bytes in memory, so ReadAll touches no files.
 * Every run loads into newly created objects from a new stream, and so repeats the same work.
 */
using System.Runtime.CompilerServices;
using BenchmarkDotNet.Attributes;
using Engine.Content;
using Engine.Objects;
using Framework.Base;
using Game.Data;

namespace Benchmarks;

/// <summary>Reading all tables of the game, as each start does.</summary>
[MemoryDiagnoser]
public class TableBenchmarks
{
    private readonly List<(IConfigurableComponentWrapper Wrapper, byte[] Packed)> _tables = [];

    [GlobalSetup]
    public void Pack()
    {
        foreach (var wrapper in new TablesAppData().excels)
        {
            // The file name comes from the class name: a wrapper called ItemDBModelGenWrapper
            // would read Item.csv.
            var file = Path.Combine(FindFolder(), wrapper.GetType().Name.Replace("DBModelGenWrapper", ".csv"));
            _tables.Add((wrapper, new TableKind().Pack(File.ReadAllBytes(file), file, new NoAssets())));
        }
    }

    [Benchmark, Bound("read all tables", Nanoseconds = 20_000_000)]
    public void ReadAll()
    {
        foreach (var (wrapper, packed) in _tables)
        {
            // A stream is used up by reading, so each table gets a new one. LoadList is looked up
            // at run time, on the class of what Create returns.
            using var stream = new M_MemoryStream(packed);
            ((dynamic)wrapper.Create()).LoadList(stream);
        }
    }

    /// <summary>
    /// Call it without an argument: the compiler then fills in the path of this source file. The
    /// two steps up remove the file name and its folder, which leads to content/tables beside
    /// benchmarks.
    /// </summary>
    private static string FindFolder([CallerFilePath] string file = "") => Path.GetFullPath(Path.Combine(file, "../../content/tables"));

    private sealed class NoAssets : IAssetResolver
    {
        public string FindGuid(AuthoredValue reference) => Guid.Empty.ToString("N");

        public EngineObject? Find(AuthoredValue reference, Type type) => null;
    }
}
