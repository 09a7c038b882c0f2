/*
 * Holds clips that are found by name, and builds such sets from authored files. Create goes
 * through the fields of a file in order and gathers clips, both from the sets named under "like"
 * and from its own records. ReadClip, ReadTrack and ReadKey go down one level each, and turn parts
 * of the clip's length into seconds and the file's axes into the engine's. Whatever doesn't fit
 * throws an error made from the value at fault, so no half-read set is returned.
 */
using Engine.Content;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Motion;

/// <summary>All clips of one model, or those that several models share.</summary>
public sealed class ClipSet(IReadOnlyList<AnimationClip> clips) : EngineObject
{
    public IReadOnlyList<AnimationClip> Clips { get; } = clips;

    /// <summary>
    /// The name must match exactly, capitals included; null where no clip has it.
    /// AnimatorController looks for "walk" on behalf of a state "Walk".
    /// </summary>
    public AnimationClip? Find(string name) => Clips.FirstOrDefault(clip => clip.Name == name);
}

/// <summary>
/// Files of clips. Times are parts of the clip's length, and each key names the curve that leads to it. "like" takes over the clips of
/// other files. As in model files, x points left of what looks along z, so that everything is mirrored on the way in; shifts are in the
/// model's own units.
/// </summary>
internal sealed class ClipSetKind : AuthoredAssetKind
{
    /// <summary>The longest clip in seconds. Clips are baked frame by frame, and a slip in a number must not fill the memory.</summary>
    private const float LongestClip = 60;

    /// <summary>
    /// The words for curves as files write them. Case counts, and ReadKey lists them all when it
    /// meets an unknown one.
    /// </summary>
    private static readonly Dictionary<string, EaseAlgorithm> Eases = new(StringComparer.Ordinal)
    {
        ["soft"] = EaseAlgorithm.sine_EaseInOut,
        ["line"] = EaseAlgorithm.Linear,
        ["in"] = EaseAlgorithm.Quad_EaseIn,
        ["out"] = EaseAlgorithm.Quad_EaseOut,
        ["back"] = EaseAlgorithm.Back_EaseOut,
        ["bounce"] = EaseAlgorithm.Bounce_EaseOut,
    };

    public override string Extension => ".clips";
    public override Type AssetType => typeof(ClipSet);

    /// <summary>
    /// Order in the file matters, since a later clip replaces an earlier one of the same name:
    /// "like" has to stand before "clips" for the file's own clips to win.
    /// </summary>
    public override EngineObject Create(object prepared, IAssetResolver assets)
    {
        var clips = new List<AnimationClip>();
        foreach (var item in ((AuthoredValue)prepared).Items)
        {
            switch (item.Name)
            {
                case "about":
                case var header when RecordReader.IsHeader(header):
                    break;
                case "like":
                    foreach (var other in item.AsList())
                    {
                        var like = (ClipSet?)assets.Find(other, typeof(ClipSet)) ?? throw other.Error("the name of a file is missing");
                        // The clip object itself is taken over, not a copy, so a change to it
                        // shows in both sets.
                        foreach (var clip in like.Clips)
                            Put(clips, clip);
                    }
                    break;
                case "clips":
                    foreach (var clip in item.AsRecord().Items)
                        Put(clips, ReadClip(clip));
                    break;
                default:
                    throw item.Error("a file of clips has no such field");
            }
        }
        return new ClipSet(clips);
    }

    /// <summary>Adds a clip in place of one with the same name.</summary>
    private static void Put(List<AnimationClip> clips, AnimationClip clip)
    {
        // The newcomer goes to the end of the list, not to the old one's place. Names stay unique,
        // so Find has one answer.
        clips.RemoveAll(other => other.Name == clip.Name);
        clips.Add(clip);
    }

    private static AnimationClip ReadClip(AuthoredValue value)
    {
        // Read ahead of the other fields, wherever it stands in the record, because hits, steps
        // and keys are multiplied by it. The loop below therefore passes over it.
        var length = value.AsRecord()["seconds"] ?? throw value.Error("its length in seconds is missing");
        var clip = new AnimationClip { Name = value.Name, Seconds = length.AsNumber<float>() };
        if (clip.Seconds is <= 0 or > LongestClip)
            throw length.Error($"a clip lasts some time, and at most {LongestClip} seconds");
        foreach (var item in value.Items)
        {
            switch (item.Name)
            {
                case "seconds":
                    break;
                case "loops":
                    clip.Loops = item.AsTruth();
                    break;
                case "hit":
                    // In a clip of 1.5 seconds, 0.4 becomes 0.6 seconds. Without the field the
                    // clip keeps its -1, which means no hit.
                    clip.Hit = ReadPart(item) * clip.Seconds;
                    break;
                case "steps":
                    clip.Steps = [.. item.AsList().Select(step => ReadPart(step) * clip.Seconds)];
                    break;
                case "stride":
                    clip.Stride = item.AsNumber<float>();
                    break;
                case "parts":
                    // Each field of a part becomes a track of its own: a part with "turn" and
                    // "move" gives two with the same name.
                    clip.Tracks = [.. item.AsRecord().Items.SelectMany(part =>
                        part.AsRecord().Items.Select(track => ReadTrack(part.Name, track, clip.Seconds)))];
                    break;
                default:
                    throw item.Error("a clip has no such field");
            }
        }
        return clip;
    }

    /// <summary>A moment as a part of the clip's length.</summary>
    private static float ReadPart(AuthoredValue value) =>
        value.AsNumber<float>() is var part and >= 0 and <= 1
            ? part
            : throw value.Error("it lies outside the clip, which runs from 0 to 1");

    private static AnimationTrack ReadTrack(string part, AuthoredValue track, float seconds)
    {
        // Opacity has no word here, so files can't animate it.
        var value = track.Name switch
        {
            "turn" => AnimatedValue.Rotation,
            "move" => AnimatedValue.Position,
            "size" => AnimatedValue.Scale,
            _ => throw track.Error("a part has turn, move and size"),
        };
        var keys = track.AsList().ConvertAll(key => ReadKey(key, value, seconds));
        // AnimationTrack.Evaluate reads the first key without asking whether there is one.
        if (keys.Count == 0)
            throw track.Error("it has no keys");
        // Evaluate stops at the first key later than the moment it is asked for, so keys out of
        // order would give wrong stretches.
        for (var i = 1; i < keys.Count; i++)
        {
            if (keys[i].Time <= keys[i - 1].Time)
                throw track.Items[i].Error("each key has to come after the one before it");
        }
        return new() { Part = part, Value = value, Keys = [.. keys] };
    }

    private static AnimationKey ReadKey(AuthoredValue key, AnimatedValue value, float seconds)
    {
        var items = key.AsList();
        var count = items.Count;
        EaseAlgorithm? ease = null;
        // A text at the end is the curve and isn't counted with the numbers: 0.5, 0, 90, 0, "line"
        // counts as four. Without it the ease stays null, and the track's own curve leads to the
        // key.
        if (count > 0 && items[^1] is { Kind: AuthoredKind.Text } curve)
        {
            count--;
            ease = Eases.TryGetValue(curve.Text, out var known)
                ? known
                : throw curve.Error($"there is no such curve; there are {string.Join(", ", Eases.Keys)}");
        }
        // A size may also be a time and a single number.
        if (count != 4 && !(count == 2 && value == AnimatedValue.Scale))
            throw key.Error("a key is a time and three numbers, and perhaps a curve");
        var x = items[1].AsNumber<float>();
        float3 numbers = count == 2 ? new(x) : new(x, items[2].AsNumber<float>(), items[3].AsNumber<float>());
        // Mirroring x turns a shift of (1, 2, 3) into (-1, 2, 3). Turns about x keep their sense
        // while those about y and z reverse, so (10, 20, 30) becomes (10, -20, -30). Sizes have no
        // direction and stay.
        return new(ReadPart(items[0]) * seconds, value switch
        {
            AnimatedValue.Rotation => new(numbers.X, -numbers.Y, -numbers.Z),
            AnimatedValue.Position => new(-numbers.X, numbers.Y, numbers.Z),
            _ => numbers,
        }, ease);
    }
}
