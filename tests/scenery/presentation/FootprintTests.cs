/*
 * Walks a foot over a studio floor and checks the prints it leaves, in both the normal and the
 * quick pipeline. The feature draws and the manager keeps the prints, so both are set up before
 * the foot, and the local Run updates the manager before a frame is drawn. MakePrint builds the
 * normal map of a print from numbers, so no content file is needed.
 */
using Engine.Drawing;
using Engine.Objects;
using Framework.Presentation;

namespace Gallery.Tests.Presentation;

public sealed class FootprintTests
{
    private const int PrintSize = 32;

    [Fact]
    public void Feet_leave_prints_in_the_ground_that_fade()
    {
        using var gallery = new Gallery();
        using var studio = new Studio(4, 8);
        var (feature, manager) = (new FootprintFeature(), new FootprintManager());
        Pipeline.Add(feature);
        manager.Initialize();
        FootprintRenderManager.SetExecution(manager, studio.Camera, 2);
        var ground = Scenes.Find("Ground")!.GetComponent<MeshRenderer>()!;
        ground.SharedMaterial!.SetKeyword("_DETAIL", true);
        var foot = new GameObject("Foot").AddComponent<FootprintGenerator>();
        foot.NormalMap = MakePrint();
        foot.LiftY = 0.2f;
        foot.Duration = 0.5f;
        // Each step takes two frames: the foot is first held at 0.3, above LiftY, and then set
        // down at 0. The prints go from x = -6 to 5, alternating between z = 0 and z = 1.
        for (var step = 0; step < 12; step++)
        {
            foot.Transform.Position = new(step - 6, 0.3f, step % 2);
            Run();
            foot.Transform.Position = new(step - 6, 0, step % 2);
            Run();
        }
        gallery.ShouldLookLike("footprints");
        Pipeline.IsQuick = true;
        Run();
        gallery.ShouldLookLike("footprints-quick");
        manager.OnEnd();
        manager.Destroy();
        Lifetime.DestroyNow(foot.GameObject);
        Pipeline.Remove(feature);

        void Run()
        {
            manager.LateUpdate();
            gallery.Run();
        }
    }

    /// <summary>The relief of a round dent: its edge leans inwards.</summary>
    private static Texture2D MakePrint()
    {
        var pixels = new byte[PrintSize * PrintSize * 4];
        for (var i = 0; i < PrintSize * PrintSize; i++)
        {
            // The centre of the pixel, mapped to -1 to 1. The first pixel of 32 is at -0.96875.
            var place = new float2(i % PrintSize + 0.5f, i / PrintSize + 0.5f) / PrintSize * 2 - float2.One;
            var isInside = place.LengthSquared() < 0.8f;
            // The middle is flat and the ring beyond a squared radius of 0.3 leans.
            var lean = place.LengthSquared() > 0.3f ? -0.8f : 0;
            // Maps -1 to 1 onto a byte, with 127 for flat. On the ring at X = 0.8 the lean is
            // -0.64, which gives 45.
            pixels[i * 4] = (byte)(127.5f + 127.5f * lean * place.X);
            pixels[i * 4 + 1] = (byte)(127.5f + 127.5f * lean * place.Y);
            (pixels[i * 4 + 2], pixels[i * 4 + 3]) = (255, isInside ? (byte)255 : (byte)0);
        }
        var print = new Texture2D(PrintSize, PrintSize);
        print.SetPixels(pixels);
        return print;
    }
}
