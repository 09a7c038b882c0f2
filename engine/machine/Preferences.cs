using System.Text;
using System.Text.Json;
using Engine.Window;

namespace Engine.Machine;

/// <summary>
/// Small texts and whole numbers that outlive the program. Writing changes memory only; the file follows in batches, written
/// beside the old one and put in its place, so that whatever happens to the process one whole state is there. The state before is
/// kept as well, for the day on which the file is damaged.
/// </summary>
public sealed class Preferences
{
    /// <summary>Seconds that pass between a change and its batch, and the most by which that is put off.</summary>
    private const double BatchSeconds = 1, LongestDelay = 2;

    /// <summary>Seconds for which the player is told that his data was damaged.</summary>
    private const double NoticeSeconds = 30;

    private static readonly JsonWriterOptions WriterOptions = new() { Indented = true };

    private readonly string _path;
    private readonly string _pathBefore;
    private readonly string _damage = "";
    private readonly double _damageFoundAt;
    private readonly SortedDictionary<string, object> _values = new(StringComparer.Ordinal);
    private Task _writing = Task.CompletedTask;
    private double _changedAt = double.NaN;
    private volatile bool _areUnsaved;

    /// <summary>The preferences of the running program.</summary>
    public static Preferences Current { get; set; } = null!;

    /// <summary>What is wrong with the player's data at the moment, in his words; empty when all is well.</summary>
    public string Trouble =>
        _areUnsaved ? DataFolder.Unwritable : GameTime.Clock.Seconds < _damageFoundAt + NoticeSeconds ? _damage : "";

    /// <summary>
    /// Called before a batch is taken: sets what is kept elsewhere, so that the file always holds the state of one moment. False puts the
    /// batch off a little.
    /// </summary>
    public Func<bool>? Gather { get; set; }

    public Preferences(string path)
    {
        _path = path;
        _pathBefore = path + ".before";
        var isNew = !File.Exists(path) && !File.Exists(_pathBefore);
        if (isNew || TryRead(path))
            return;
        _damage = TryRead(_pathBefore) ? "游戏数据已损坏，已恢复到上一次保存的内容。" : "游戏数据已损坏，无法恢复，只能重新开始。";
        _damageFoundAt = GameTime.Clock.Seconds;
        MarkChanged();
    }

    public bool HasKey(string key) => _values.ContainsKey(key);

    /// <summary>The default where the key is missing or holds a number.</summary>
    public string GetString(string key, string defaultValue = "") => _values.GetValueOrDefault(key) as string ?? defaultValue;

    public int GetInt(string key, int defaultValue = 0) => _values.GetValueOrDefault(key) as int? ?? defaultValue;

    /// <summary>What comes from outside may lack a text. It is kept as an empty one.</summary>
    public void SetString(string key, string? value) => Set(key, value ?? "");

    public void SetInt(string key, int value)
    {
        if (GetInt(key, ~value) != value)
            Set(key, value);
    }

    public void DeleteKey(string key)
    {
        if (_values.Remove(key))
            MarkChanged();
    }

    /// <summary>Starts writing the changes once they are due. Called every frame.</summary>
    public void SaveWhenDue()
    {
        if (!_writing.IsCompleted)
            return;
        TakeBackFailed();
        var age = GameTime.Clock.Seconds - _changedAt;
        if (double.IsNaN(_changedAt) || age < BatchSeconds || Gather?.Invoke() == false && age < BatchSeconds + LongestDelay)
            return;
        var values = Take();
        _writing = Task.Run(() => WriteFile(values));
    }

    /// <summary>Returns when every change is on the disk, or could not be written: then the next batch tries again.</summary>
    public void Save()
    {
        _writing.Wait();
        TakeBackFailed();
        Gather?.Invoke();
        if (!double.IsNaN(_changedAt))
            WriteFile(Take());
    }

    /// <summary>
    /// Puts a damaged file out of the way. Where that fails, the player's data would be overwritten sooner or later: then nothing
    /// begins.
    /// </summary>
    private static string SetAside(string path)
    {
        try { return AtomicFile.SetAside(path); }
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException)
        {
            ConsoleLog.Error($"The player's data in {path} can neither be read nor set aside: {exception.Message}");
            throw new PlatformException(DataFolder.Unwritable);
        }
    }

    /// <summary>A file that the disk doesn't give may be whole: nothing begins without it.</summary>
    private static byte[] ReadFile(string path)
    {
        try { return File.ReadAllBytes(path); }
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException)
        {
            ConsoleLog.Error($"The player's data in {path} can't be read: {exception.Message}");
            throw new PlatformException("游戏数据无法读取，请检查文件权限，然后重新启动游戏。");
        }
    }

    private void Set(string key, object value)
    {
        if (_values.TryGetValue(key, out var old) && old.Equals(value))
            return;
        _values[key] = value;
        MarkChanged();
    }

    private void MarkChanged()
    {
        if (double.IsNaN(_changedAt))
            _changedAt = GameTime.Clock.Seconds;
    }

    /// <summary>Puts back the changes of a batch that could not be written.</summary>
    private void TakeBackFailed()
    {
        if (_areUnsaved)
            MarkChanged();
    }

    /// <summary>
    /// Takes the values for the next batch. They are turned into text on another thread, since that takes longer than a frame has.
    /// </summary>
    private KeyValuePair<string, object>[] Take()
    {
        _changedAt = double.NaN;
        return [.. _values];
    }

    private static byte[] Write(KeyValuePair<string, object>[] values)
    {
        using var content = new MemoryStream();
        using (var json = new Utf8JsonWriter(content, WriterOptions))
        {
            json.WriteStartObject();
            foreach (var (key, value) in values)
            {
                if (value is int number)
                    json.WriteNumber(key, number);
                else
                    json.WriteString(key, (string)value);
            }
            json.WriteEndObject();
        }
        return content.ToArray();
    }

    private void WriteFile(KeyValuePair<string, object>[] values)
    {
        try
        {
            AtomicFile.Write(_path, Write(values), _pathBefore);
            _areUnsaved = false;
        }
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException)
        {
            if (!_areUnsaved)
                ConsoleLog.Error($"The preferences can't be written to {_path}: {exception.Message}");
            _areUnsaved = true;
        }
    }

    /// <summary>False where the file is missing or damaged. What is damaged is set aside.</summary>
    private bool TryRead(string path)
    {
        if (!File.Exists(path))
            return false;
        var content = ReadFile(path);
        try
        {
            Read(content);
            return true;
        }
        // The reader's answer to a text that is none in Unicode is an invalid operation.
        catch (Exception damage) when (damage is JsonException or InvalidDataException or InvalidOperationException)
        {
            _values.Clear();
            ConsoleLog.Error($"The preferences in {path} are damaged ({damage.Message}). The file is now {SetAside(path)}.");
            return false;
        }
    }

    private void Read(byte[] content)
    {
        // Some editors begin a text with a byte order mark.
        var start = content.AsSpan().StartsWith(Encoding.UTF8.Preamble) ? Encoding.UTF8.Preamble.Length : 0;
        var json = new Utf8JsonReader(content.AsSpan(start));
        json.Read();
        if (json.TokenType != JsonTokenType.StartObject)
            throw new InvalidDataException("it holds no list of keys");
        while (json.Read() && json.TokenType == JsonTokenType.PropertyName)
        {
            var key = json.GetString()!;
            json.Read();
            _values[key] = json.TokenType switch
            {
                JsonTokenType.String => json.GetString()!,
                JsonTokenType.Number when json.TryGetInt32(out var number) => number,
                _ => throw new InvalidDataException(
                    $"{key} holds neither a text nor a whole number: {Encoding.UTF8.GetString(json.ValueSpan)}"),
            };
        }
    }
}
