/*
 * Parses JSON into a tree of values that remember their file, line and holder, so that errors can
 * say where they belong. Parse runs one Utf8JsonReader over the bytes, and the recursive Read
 * makes a value of each token, with a LineCounter that moves forward beside it. Numbers stay text
 * until an As method asks for a type; these methods also check the kind and throw what Error
 * builds. OfText and Cell wrap text from other formats, so that it is checked and reported in the
 * same way.
 */
using System.Globalization;
using System.Numerics;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;

namespace Engine.Content;

/// <summary>
/// Missing stands for a JSON null. A field that is not written at all has no value, and the indexer
/// returns null for it.
/// </summary>
public enum AuthoredKind { Missing, Text, Number, Truth, List, Record }

/// <summary>A value of an authored JSON file. It knows where it stands, so that whatever is wrong with it can be found.</summary>
public sealed partial class AuthoredValue
{
    /// <summary>
    /// Trailing commas stay forbidden, as is the reader's default. Its default depth limit of 64
    /// also bounds the recursion of Read.
    /// </summary>
    internal static readonly JsonReaderOptions Options = new() { CommentHandling = JsonCommentHandling.Skip };

    private readonly string _file;
    private readonly int _line;
    /// <summary>
    /// Null for the root, which is where Path stops.
    /// </summary>
    private readonly AuthoredValue? _holder;

    /// <summary>The items of large records by name. Small ones are searched faster one by one.</summary>
    private Dictionary<string, AuthoredValue>? _byName;

    /// <summary>
    /// The item that brings a record to this number makes Read build the dictionary; below it the
    /// indexer searches the list.
    /// </summary>
    private const int ManyItems = 16;

    private AuthoredValue(string file, int line, AuthoredValue? holder, string name, AuthoredKind kind, string text)
    {
        _file = file;
        _line = line;
        _holder = holder;
        Name = name;
        Kind = kind;
        Text = text;
    }

    /// <summary>The value's name in the record that holds it, or its number in a list.</summary>
    public string Name { get; }

    public AuthoredKind Kind { get; }

    /// <summary>The value as text: a string without quotes, a number or truth value as written.</summary>
    public string Text { get; }

    /// <summary>
    /// Filled by Read for lists and records, and empty for other kinds. An item added to a large
    /// record elsewhere would be missing from _byName, and the indexer would not find it.
    /// </summary>
    public List<AuthoredValue> Items { get; } = [];

    /// <summary>The path from the file's root to this value.</summary>
    public string Path
    {
        get
        {
            if (_holder == null)
                return "";
            var above = _holder.Path;
            // The third item of a root field "waves" has the path "waves[2]", and its field
            // "count" has "waves[2].count". The root adds nothing, so there is no leading dot.
            return _holder.Kind == AuthoredKind.List ? $"{above}[{Name}]" : above.Length == 0 ? Name : $"{above}.{Name}";
        }
    }

    public AuthoredValue? this[string name] =>
        _byName != null ? _byName.GetValueOrDefault(name) : Items.Find(item => item.Name == name);

    /// <summary>A text out of a file that is no JSON.</summary>
    public static AuthoredValue OfText(string text, string file, int line) => new(file, line, null, "", AuthoredKind.Text, text);

    /// <summary>Reads a whole file.</summary>
    public static AuthoredValue Parse(byte[] json, string file)
    {
        // The reader does not accept a byte order mark. Positions count from behind it from here
        // on, so everything below has to use this span and not the array.
        var text = json.AsSpan().StartsWith(Encoding.UTF8.Preamble) ? json.AsSpan(Encoding.UTF8.Preamble.Length) : json;
        var reader = new Utf8JsonReader(text, Options);
        // Declared outside the try because the last catch goes on counting with it.
        var lines = new LineCounter();
        try
        {
            reader.Read();
            var root = Read(ref reader, text, ref lines, file, null, "");
            // Without this further step, text behind the root would go unnoticed, since Read stops
            // at the root's last token.
            if (reader.Read())
                throw root.Error("something follows the end of the file's record");
            return root;
        }
        catch (JsonException exception)
        {
            // What follows are the line once more, and advice for programmers.
            var problem = exception.Message.Split([" LineNumber: ", " Change the reader options"], StringSplitOptions.None)[0];
            // Of a Chinese comma, say, it only names a byte.
            problem = ForeignByte().Replace(problem, FindLetter(text, exception));
            // The exception counts lines from 0, people from 1.
            throw new ContentException($"{file}:{exception.LineNumber + 1}: this is no JSON: {problem}", exception);
        }
        catch (InvalidOperationException exception)
        {
            // GetString throws this for bytes that are not valid UTF-8. The reader still stands on
            // that token, so its start gives the line.
            throw new ContentException($"{file}:{lines.Find(text, (int)reader.TokenStartIndex)}: this is no text in UTF-8", exception);
        }
    }

    private static string FindLetter(ReadOnlySpan<byte> text, JsonException exception)
    {
        // Cuts off one line per round, until the byte position, which counts from the start of the
        // line, fits the span.
        for (var line = 0; line < exception.LineNumber; line++)
            text = text[(text.IndexOf((byte)'\n') + 1)..];
        // Decodes the whole character: a full-width comma takes three bytes, of which the parser's
        // message names only one. Broken or missing bytes give the replacement character and no
        // exception.
        Rune.DecodeFromUtf8(text[(int)exception.BytePositionInLine!..], out var letter, out _);
        return $"{letter}";
    }

    /// <summary>
    /// A first digit of 8 or more means a byte outside ASCII; others, such as 0x0A, stay in the
    /// message as they are.
    /// </summary>
    [GeneratedRegex("0x[8-F][0-9A-F]")]
    private static partial Regex ForeignByte();

    /// <summary>A cell of a table, under the name of its column.</summary>
    public static AuthoredValue Cell(string file, int line, string column, string text) =>
        new(file, line, new(file, line, null, "", AuthoredKind.Record, ""), column, AuthoredKind.Text, text);

    /// <summary>
    /// Returns the exception for the caller to throw. A message reads "shop.json:12:
    /// waves[2].count: a list belongs here"; at the root the path is left out.
    /// </summary>
    public ContentException Error(string problem, Exception? cause = null)
    {
        var path = Path;
        return new($"{_file}:{_line}: {(path.Length == 0 ? "" : path + ": ")}{problem}", cause);
    }

    public string AsText() => Kind == AuthoredKind.Text ? Text : throw Error("a text belongs here");

    public bool AsTruth() => Kind == AuthoredKind.Truth ? Text == "true" : throw Error("true or false belongs here");

    public T AsNumber<T>() where T : INumberBase<T>
    {
        // As an int, 1.5 does not parse and is refused. A float such as 1e99 parses to infinity,
        // which is what IsFinite catches.
        if (Kind != AuthoredKind.Number || !T.TryParse(Text, CultureInfo.InvariantCulture, out var number) || !T.IsFinite(number))
            throw Error($"a number of type {typeof(T).Name} belongs here");
        return number;
    }

    /// <summary>
    /// Hands out the list itself, not a copy, so changes to it change this value.
    /// </summary>
    public List<AuthoredValue> AsList() => Kind == AuthoredKind.List ? Items : throw Error("a list belongs here");

    public AuthoredValue AsRecord() => Kind == AuthoredKind.Record ? this : throw Error("a record belongs here");

    /// <summary>
    /// The count must match exactly, and a wrong item is reported under its own path and not the
    /// list's.
    /// </summary>
    public float[] AsNumbers(int count)
    {
        var items = AsList();
        if (items.Count != count)
            throw Error($"{count} numbers belong here, not {items.Count}");
        return items.ConvertAll(item => item.AsNumber<float>()).ToArray();
    }

    private static AuthoredValue Read(
        ref Utf8JsonReader reader, ReadOnlySpan<byte> json, ref LineCounter lines, string file, AuthoredValue? holder, string name)
    {
        // The reader must already stand on the value's first token; when Read returns it stands on
        // the last one, the closing bracket for records and lists. The loops below rely on this to
        // step to the next item.
        var line = lines.Find(json, (int)reader.TokenStartIndex);
        var kind = reader.TokenType switch
        {
            JsonTokenType.StartObject => AuthoredKind.Record,
            JsonTokenType.StartArray => AuthoredKind.List,
            JsonTokenType.String => AuthoredKind.Text,
            JsonTokenType.Number => AuthoredKind.Number,
            JsonTokenType.True or JsonTokenType.False => AuthoredKind.Truth,
            _ => AuthoredKind.Missing,
        };
        // GetString resolves escapes, whereas numbers and truth values are kept exactly as
        // written.
        var text = kind switch
        {
            AuthoredKind.Text => reader.GetString()!,
            AuthoredKind.Number or AuthoredKind.Truth => Encoding.UTF8.GetString(reader.ValueSpan),
            _ => "",
        };
        // Made before its items, because they need it as their holder and it supplies the place
        // for the error about duplicates.
        var value = new AuthoredValue(file, line, holder, name, kind, text);
        while (kind == AuthoredKind.Record && reader.Read() && reader.TokenType != JsonTokenType.EndObject)
        {
            var member = reader.GetString()!;
            // A field that holds null counts as well, since it has a value of the kind Missing.
            if (value[member] != null)
                throw value.Error($"the field {member} stands here twice");
            reader.Read();
            var item = Read(ref reader, json, ref lines, file, value, member);
            value.Items.Add(item);
            // The sixteenth item is already in the list when the dictionary is built from it, so
            // only later ones are added singly. Before that _byName is null and the last branch
            // does nothing.
            if (value.Items.Count == ManyItems)
                value._byName = value.Items.ToDictionary(one => one.Name);
            else
                value._byName?.Add(member, item);
        }
        // The count before adding serves as the name, so items are numbered from 0.
        while (kind == AuthoredKind.List && reader.Read() && reader.TokenType != JsonTokenType.EndArray)
            value.Items.Add(Read(ref reader, json, ref lines, file, value, value.Items.Count.ToString()));
        return value;
    }

    /// <summary>Finds line numbers, counting on from the last position that was asked for.</summary>
    private struct LineCounter()
    {
        /// <summary>
        /// The bytes searched so far. Positions must not go backwards, or the range in Find is
        /// invalid, and the struct has to be passed by ref, or the progress would be lost in a
        /// copy.
        /// </summary>
        private int _counted;
        private int _line = 1;

        public int Find(ReadOnlySpan<byte> json, int place)
        {
            _line += json[_counted..place].Count((byte)'\n');
            _counted = place;
            return _line;
        }
    }
}
