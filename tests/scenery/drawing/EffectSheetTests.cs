/*
 * Lays the effects out in pages of four columns and six rows, each cell showing one effect at
 * three ages side by side. Time is counted backwards: the test steps from the largest number of
 * frames down to 0, and each Shown starts its effect when the frames left equal its own age. So
 * effects of different ages are all due in the same last frame, the only one that is drawn to be
 * looked at. The size of the window, the camera and the effect stage must be there before the
 * first Shown is made or stepped.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Gallery.Tests.Drawing;

/// <summary>Every effect of the game at three moments, with somebody beside it for its size.</summary>
public class EffectSheetTests
{
    private const int Columns = 4, Rows = 6, Moments = 3;

    /// <summary>Units from the middle of one moment to the next.</summary>
    private const float Cell = 5;

    /// <summary>
    /// Ordinal order keeps an effect on the same page and in the same cell on any machine, whatever
    /// order the folder is listed in.
    /// </summary>
    private static readonly string[] All =
        [.. Directory.GetFiles(Shelf.Folder("effects"), "*.json").Select(Path.GetFileNameWithoutExtension).Order(StringComparer.Ordinal)!];

    /// <summary>
    /// Rounds up, so a last page that is only partly filled counts too: 25 effects give (25 + 23) /
    /// 24 = 2 pages.
    /// </summary>
    public static TheoryData<int> Pages => [.. Enumerable.Range(0, (All.Length + Columns * Rows - 1) / (Columns * Rows))];

    [Theory]
    [MemberData(nameof(Pages))]
    public void All_effects(int page)
    {
        using var gallery = new Gallery(1440, 720);
        gallery.Run(); // The window has its new size from the next frame on, and the places below are found by it.
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.IsOrthographic = true;
        // Half the height, 15 units. The window is twice as wide as high, so 60 units across hold
        // 4 * 3 moments of 5 units.
        camera.OrthographicSize = Cell * Rows / 2;
        camera.ClearColour = Colour.FromHex("#4F6A62");
        camera.Transform.Rotation = Mathematics.FromEuler(new(50, -30, 0));
        camera.Transform.Position = camera.Transform.Forward * -80;
        Shelf.Put("Effects");

        var shown = All.Skip(page * Columns * Rows).Take(Columns * Rows)
            .SelectMany((name, i) => Enumerable.Range(0, Moments).Select(moment => new Shown(name, i, moment, camera))).ToArray();
        Gallery.LookAway(() =>
        {
            // The extra one makes the count start above the oldest effect's age, so no start is
            // missed.
            for (var left = (int)(shown.Max(one => one.Age) / Gallery.FrameSeconds) + 1; left > 0; left--)
                Step(left);
        });
        Step(0);

        gallery.ShouldLookLike($"effects-{page + 1}");

        void Step(int left)
        {
            Array.ForEach(shown, one => one.Step(left));
            gallery.Run();
        }
    }

    private sealed class Shown
    {
        private readonly Effect _effect;
        private readonly float3 _place;
        private readonly float _scale;
        private PlayingEffect _playing;

        public Shown(string name, int cell, int moment, Camera camera)
        {
            _effect = Shelf.Load<Effect>("effect/" + name);
            // Shrinks an effect whose largest layer ends above 4.25 units, and leaves smaller ones
            // as they are. A layer that ends at 8.5 gives a scale of 0.5.
            _scale = MathF.Min(1, Cell * 0.85f / _effect.Layers.Max(layer => layer.Size[^1]));
            Age = (_effect.Lasts ? 1.2f : _effect.Seconds) * ((ReadOnlySpan<float>)[0.08f, 0.3f, 0.6f])[moment];
            var size = new float2(camera.PixelWidth, camera.PixelHeight);
            // Cell 5 at moment 1 is column 1 of row 1: 4.5 / 12 across and 1 - 1.72 / 6 up, which
            // is pixel (540, 513.6).
            var at = new float2((cell % Columns * Moments + moment + 0.5f) / (Columns * Moments),
                1 - (cell / Columns + 0.72f) / Rows) * size;
            var ray = camera.RayThrough(at);
            // Follows the ray to the ground, where Y is 0. This needs a camera that looks down, or
            // the division has no use.
            _place = ray.Origin - ray.Direction * (ray.Origin.Y / ray.Direction.Y);
        }

        public float Age { get; }

        /// <summary>Moves the effect on, so many frames before the picture.</summary>
        public void Step(int left)
        {
            var stage = EffectStage.Instance!;
            var (turn, until) = (Mathematics.FromEuler(new(0, 60, 0)), (int)(Age / Gallery.FrameSeconds));
            var ahead = Mathematics.Rotate(turn, float3.UnitZ);
            var isFlying = Array.Exists(_effect.Layers, layer => layer.Show == EffectShape.Trail);
            // A flying effect gains 0.2 units with each frame and is one unit ahead of its place
            // when none are left.
            var place = _place + new float3(0, 0.8f, 0) + (isFlying ? ahead * (1 - left * 0.2f) : default);
            if (left == until)
                _playing = isFlying ? stage.Play(_effect, place, turn, _scale) : stage.Play(_effect, place, place + ahead * 3, _scale);
            else if (isFlying)
                stage.Move(_playing, place, turn);
        }
    }
}
