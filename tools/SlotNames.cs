/*
 * Puts numbers in place of slot names in JSON while the bytes around them stay untouched. The
 * constructor fills one table from the declarations and the number types of fighters; afterwards
 * it is only read. For each file, Resolve lets Find locate the names and look them up, then copies
 * the pieces between them.
 */
using System.Globalization;
using System.Text;
using System.Text.Json;
using Engine.Content;
using Framework.Actions;
using Framework.World;

namespace Tools;

/// <summary>
/// The names that actions may say in place of the numbers of slots. They are declared in a file of their own, but for the numbers of
/// fighters, which have the names of their types. Packed files have only numbers.
/// </summary>
public sealed class SlotNames
{
    public const string FileName = "slots.json";

    private static readonly JsonReaderOptions Options = new() { CommentHandling = JsonCommentHandling.Skip };

    /// <summary>
    /// The scope is part of the key, so one name can have different numbers in different scopes.
    /// </summary>
    private readonly Dictionary<(string Scope, string Name), int> _slots = [];

    public SlotNames(string root)
    {
        var path = Path.Combine(root, FileName);
        // Without the file there are just the number types below. Add throws on a name that comes
        // twice in a scope.
        foreach (var scope in File.Exists(path) ? AuthoredValue.Parse(File.ReadAllBytes(path), FileName).Items : [])
            scope.Items.ForEach(slot => _slots.Add((scope.Name, slot.Name), slot.AsNumber<int>()));
        foreach (var scope in Enum.GetValues<RoutineScope>().Where(scope => scope.IsNumber()))
        {
            for (var type = EntityNumberTypes.MAX_HP; type < EntityNumberTypes.MAX_NONE; type++)
                _slots.Add(($"{scope}", $"{type}"), (int)type);
        }
    }

    /// <summary>Puts the numbers in place of all names in a file. Everything else stays as it is.</summary>
    public byte[] Resolve(byte[] json, string file)
    {
        var found = Find(json, file);
        if (found.Count == 0)
            return json;
        var resolved = new MemoryStream(json.Length);
        var end = 0;
        // Find reports an inner object before the one around it, even if the outer name stands
        // first, but the copying needs ascending places.
        foreach (var (place, slot) in found.OrderBy(one => one.Place.Start.Value))
        {
            resolved.Write(json, end, place.Start.Value - end);
            resolved.Write(Encoding.ASCII.GetBytes(slot.ToString(CultureInfo.InvariantCulture)));
            end = place.End.Value;
        }
        resolved.Write(json, end, json.Length - end);
        return resolved.ToArray();
    }

    private List<(Range Place, int Slot)> Find(byte[] json, string file)
    {
        var found = new List<(Range, int)>();
        var open = new Stack<Address>();
        // The reader refuses a byte order mark, so it starts behind it, and its positions are
        // shifted back by as much: 10 becomes 13.
        var start = json.AsSpan().StartsWith(Encoding.UTF8.Preamble) ? Encoding.UTF8.Preamble.Length : 0;
        var reader = new Utf8JsonReader(json.AsSpan(start), Options);
        var field = "";
        while (reader.Read())
        {
            switch (reader.TokenType)
            {
                case JsonTokenType.StartObject:
                    open.Push(new());
                    break;
                case JsonTokenType.PropertyName:
                    field = reader.GetString()!;
                    break;
                case JsonTokenType.String when field == nameof(VariableAccessor.Scope):
                    open.Peek().Scope = reader.GetString()!;
                    break;
                case JsonTokenType.String when field == nameof(VariableAccessor.Index):
                    open.Peek().Name = reader.GetString()!;
                    // The range includes both quotes, so that "Index": "x" with slot 5 becomes
                    // "Index": 5.
                    open.Peek().Place = new(start + (int)reader.TokenStartIndex, start + (int)reader.BytesConsumed);
                    break;
                // The guard pops at the end of every object, matching or not, which keeps the
                // stack in step. Only here are both fields known, whichever came first. An Index
                // that is already a number leaves Name empty and stays as it is.
                case JsonTokenType.EndObject when open.Pop() is { Name.Length: > 0, Scope.Length: > 0 } address:
                    if (!_slots.TryGetValue((address.Scope, address.Name), out var slot))
                    {
                        var line = 1 + json.AsSpan(0, address.Place.Start.Value).Count((byte)'\n');
                        throw new ContentException($"{file}:{line}: Index: {address.Scope} has no slot {address.Name}");
                    }
                    found.Add((address.Place, slot));
                    break;
            }
        }
        return found;
    }

    /// <summary>
    /// It must be a class: Find changes the topmost one through Peek, which would return a mere
    /// copy of a struct.
    /// </summary>
    private sealed class Address
    {
        public string Scope { get; set; } = "";
        public string Name { get; set; } = "";
        public Range Place { get; set; }
    }
}
