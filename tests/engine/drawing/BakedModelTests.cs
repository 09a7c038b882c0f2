/*
 * Checks how a model and its clips are baked into one mesh and a table of frames, and how a pose
 * is taken from that table. Make reads the clips first and hands them to the model through
 * OneClipSet, since the model refers to them while it is created. The tests then let the helper
 * Show set a ModelPose to a time of a clip, and ask the pose where a point of the resting model
 * has gone. The last theory reads faulty clip files on their own and compares the start of the
 * error message.
 */
using System.Text;
using Engine.Content;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;

namespace Engine.Tests.Drawing;

public class BakedModelTests
{
    /// <summary>An arm of 1 on a post of 2, twice as large as it is written.</summary>
    private const string Post = """
        { "about": "", "clips": "post", "tiles": [1, 1], "scale": 2, "parts": [
          { "name": "post",
            "shapes": [{ "box": [0.5, 1, 0.5], "color": "stone" }, { "box": [0.1, 0.1, 0.1], "at": [0, 0.4, 0], "color": "stone" }] },
          { "name": "arm", "parent": "post", "at": [0, 1, 0],
            "shapes": [{ "box": [0.1, 0.1, 0.5], "at": [0, 0, 0.25], "color": "steel", "glow": 2 }] },
          { "name": "hand", "parent": "arm", "at": [0, 0, 0.5], "shapes": [] } ] }
        """;

    /// <summary>
    /// A key is a time from 0 to 1 within the clip, three numbers and perhaps a curve. The part ""
    /// stands for the whole model: its shift of 1 becomes 2 through the model's scale. The model
    /// has no part called wing, so this also shows that a clip may name parts that a model lacks.
    /// </summary>
    private const string Clips = """
        { "about": "", "clips": {
          "idle": { "seconds": 1, "loops": true,
            "parts": { "arm": { "turn": [[0, 0, 0, 0], [0.5, 0, 90, 0, "line"], [1, 0, 0, 0, "line"]] } } },
          "attack": { "seconds": 0.5, "hit": 0.37, "parts": {
            "": { "move": [[0, 0, 0, 0], [1, 0, 1, 0, "line"]] },
            "arm": { "turn": [[0, 0, 0, 0], [0.37, -90, 0, 0], [1, 0, 0, 0]] }, "wing": { "turn": [[0, 9, 9, 9]] } } } } }
        """;

    /// <summary>
    /// xUnit makes a new instance of the class for each test, so poses placed by one test don't use
    /// up rows in another.
    /// </summary>
    private readonly BakedModel _model = Make(Post);

    [Fact]
    public void Its_mesh_has_all_parts_where_they_rest_and_none_of_what_lies_inside_them()
    {
        var mesh = _model.Mesh;

        Assert.Equal(0, mesh.Positions.ToArray().Min(p => p.Y));
        Assert.Equal(2, Part(0).Max(p => p.Y));
        Assert.Equal(1, Part(1).Max(p => p.Z), 0.001);
        // Two plain boxes have 6 sides of 2 triangles each, so 12 for the post and 12 for the arm.
        // The small box at a height of 0.35 to 0.45 lies wholly inside the post and adds none.
        Assert.Equal(12 + 12, mesh.Simpler!.Simpler!.Indices.Length / 3);
        // The second texture coordinates carry the glow in x and the number of the part in y: the
        // arm is part 1 and glows with 2.
        Assert.Contains(new float2(2, 1), mesh.Uv2.ToArray());

        float3[] Part(int number) => [.. mesh.Positions.ToArray().Where((_, i) => mesh.Uv2[i].Y == number)];
    }

    [Fact]
    public void Its_parts_are_where_the_clip_has_them_between_the_frames_too()
    {
        var pose = new ModelPose(_model);
        var (idle, attack) = (_model.Clips[0], _model.Clips[1]);
        // Where the hand rests: the post is 2 high and the arm reaches 1 along z. Each matrix of a
        // pose takes such a resting point to its place in the pose.
        var hand = new float3(0, 2, 1);

        // Halfway to the key at 0.5 the arm has turned 45 of its 90 degrees, so x and z both have
        // the size √0.5.
        Show(pose, idle, 0.25f);
        // Model files have x on the left, where the arm turns to.
        ShouldBeNear(new(-MathF.Sqrt(0.5f), 2, MathF.Sqrt(0.5f)), pose[2].Point(hand));
        // Just before the end 90 × 0.001 / 0.5 = 0.18 degrees are left, which moves the hand by
        // 0.003, well within 0.01.
        Show(pose, idle, 0.999f);
        ShouldBeNear(hand, pose[2].Point(hand));
        // The strongest moment is one of the frames, and shifts grow with the model.
        Show(pose, attack, 0.37f);
        // The line from 0 to 1 has lifted the model by 0.37 × 2 = 0.74, and the arm points
        // straight up, which adds its length of 1. At 0.98 or less the strongest moment would have
        // fallen between two frames.
        Assert.InRange(pose[2].Point(hand).Y, 2 + 0.74f + 0.98f, 2 + 0.74f + 1.001f);
        Show(pose, attack, 1);
        ShouldBeNear(hand + new float3(0, 2, 0), pose[2].Point(hand));
    }

    [Fact]
    public void On_the_way_from_one_clip_to_another_no_part_shrinks_or_comes_off()
    {
        var pose = new ModelPose(_model);
        Show(pose, _model.Clips[1], 0.37f);
        pose.BeginFade();

        foreach (var fade in (ReadOnlySpan<float>)[0, 0.3f, 0.5f, 0.8f])
        {
            // BeginFade has kept the pose of the attack, and the last argument is the share of the
            // new one: 0 still shows the old pose. Frame 0 is the start of the idle clip, where
            // the arm rests.
            pose.Show(0, 0, 0, fade);
            var (shoulder, hand) = (pose[0].Point(new(0, 2, 0)), pose[2].Point(new(0, 2, 1)));
            // Post and arm have to agree on where their joint is, or the arm would come off.
            ShouldBeNear(shoulder, pose[1].Point(new(0, 2, 0)));
            // Averaging two matrices that are 90 degrees apart would shorten the arm to about 0.71
            // halfway. Its length stays 1 only if the turn itself is blended.
            Assert.Equal(1, Mathematics.Length(hand - shoulder), 0.002);
            ShouldBeNear(new(0, 2 + 0.74f * (1 - fade), 0), shoulder, 0.03f);
        }
    }

    [Fact]
    public void A_part_that_aims_takes_along_what_hangs_on_it()
    {
        var pose = new ModelPose(_model);
        Show(pose, _model.Clips[1], 1);
        // Part 1 is the arm. The hand goes from z to x with it, while the post below keeps its
        // place.
        pose.Turn(1, Mathematics.FromEuler(new(0, 90, 0)));

        ShouldBeNear(new(1, 4, 0), pose[2].Point(new(0, 2, 1)));
        ShouldBeNear(new(0, 4, 0), pose[0].Point(new(0, 2, 0)));
    }

    [Fact]
    public void Only_what_lies_between_the_frames_needs_a_row_of_its_own()
    {
        using var stage = new DrawingStage();
        var pose = new ModelPose(_model);
        Assert.Equal(0, pose.Place());
        // With a share of 0 the pose is exactly frame 3, so the baked row 3 serves and nothing is
        // written.
        pose.Show(3, 4, 0);
        Assert.Equal(3, pose.Place());

        pose.Show(3, 4, 0.5f);
        for (var i = 0; i < 40; i++)
            Assert.Equal(_model.FrameCount + i, pose.Place());
        // Rows for poses between frames follow the baked ones, and the texture has to grow when
        // they run out. Once a frame has run they are free again, so numbering restarts at
        // FrameCount.
        Assert.True(_model.Mesh.Motions!.Height >= _model.FrameCount + 40);
        stage.RunFrame();
        Assert.Equal(_model.FrameCount, pose.Place());
    }

    [Theory]
    [InlineData("""{ "clips": { "walk": { "parts": {} } } }""", "a.clips:1: clips.walk: its length in seconds is missing")]
    [InlineData("""{ "clips": { "walk": { "seconds": 1e9 } } }""", "a.clips:1: clips.walk.seconds: a clip lasts some time, and at most")]
    [InlineData("""{ "clips": { "walk": { "seconds": 1, "hit": 1.2 } } }""", "a.clips:1: clips.walk.hit: it lies outside the clip")]
    [InlineData("""{ "clips": { "walk": { "seconds": 1, "speed": 2 } } }""", "a.clips:1: clips.walk.speed: a clip has no such field")]
    [InlineData("""{ "clips": { "walk": { "seconds": 1, "parts": { "leg": { "turn": [[0, 0, 0]] } } } } }""",
        "a.clips:1: clips.walk.parts.leg.turn[0]: a key is a time and three numbers")]
    [InlineData("""{ "clips": { "walk": { "seconds": 1, "parts": { "leg": { "turn": [[0, 0, 0, 0], [1, 0, 0, 0, "fast"]] } } } } }""",
        "a.clips:1: clips.walk.parts.leg.turn[1][4]: there is no such curve")]
    [InlineData("""{ "clips": { "walk": { "seconds": 1, "parts": { "leg": { "turn": [[0.5, 0, 0, 0], [0.5, 0, 0, 0]] } } } } }""",
        "a.clips:1: clips.walk.parts.leg.turn[1]: each key has to come after the one before it")]
    public void What_is_wrong_with_a_clip_is_named(string text, string said) =>
        Assert.StartsWith(said, Assert.Throws<ContentException>(() => ReadClips(text)).Message, StringComparison.Ordinal);

    private static void Show(ModelPose pose, BakedClip clip, float time)
    {
        // The pose isn't told which clip it shows, so the frame numbers from Find have to tell the
        // clips of a model apart.
        var (from, to, part) = clip.Find(time);
        pose.Show(from, to, part);
    }

    private static void ShouldBeNear(float3 expected, float3 actual, float distance = 0.01f) =>
        Assert.True(Mathematics.Length(expected - actual) < distance, $"{actual} is not {expected}.");

    private static ClipSet ReadClips(string text)
    {
        var kind = AssetKind.Find(".clips")!;
        return (ClipSet)kind.Create(kind.Prepare(Encoding.UTF8.GetBytes(text), "a.clips"), new OneClipSet(null));
    }

    private static BakedModel Make(string text)
    {
        var kind = AssetKind.Find(".model")!;
        var assets = new OneClipSet(ReadClips(Clips));
        var template = (GameObject)kind.Create(
            kind.Prepare(kind.Pack(Encoding.UTF8.GetBytes(text), "post.model", assets), "post.model"), assets);
        return template.GetComponent<MovingModel>()!.Baked!;
    }

    private sealed class OneClipSet(ClipSet? clips) : IAssetResolver
    {
        public string FindGuid(AuthoredValue reference) => reference.Text;

        public EngineObject? Find(AuthoredValue reference, Type type) => clips;
    }
}
