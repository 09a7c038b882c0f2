/*
 * Checks two effects on surfaces: a lightning bolt, run for 27 frames on a steady clock, and the
 * bump texture that its users share by request and release.
 */
using Engine.Drawing;
using Engine.Objects;
using Engine.Tests;
using Framework.Presentation;

namespace Framework.Tests.Presentation;

public sealed class SurfaceEffectTests
{
    [Fact]
    public void Lightning_leads_to_its_target_and_changes_its_picture_ten_times_a_second()
    {
        using var clock = new FastClock { IsSteady = true };
        var end = new GameObject("End");
        end.Transform.Position = new(10, 0, 0);
        var source = new GameObject("Lightning");
        // The object stays inactive until target and material are set, so the script doesn't
        // become active without them.
        source.SetActive(false);
        var bolt = source.AddComponent<LighteningScript>();
        bolt.target = end;
        bolt.mat = new(Shader.Find("Unlit")!);
        source.SetActive(true);
        for (var frame = 0; frame < 27; frame++)
            FrameLoop.Run();

        // The fifth change leads to the second column of the third row.
        Assert.Equal(new(0.5f, 0.125f, 0.5f, 0.25f), bolt.mat.MainTextureTransform);
        var line = source.GetComponent<LineRenderer>()!;
        Assert.Equal(5, line.PointCount);
        Assert.Equal(default, line[0]);
        Assert.Equal(new float3(10, 0, 0), line[4]);
        Assert.InRange(line[2].X, 4.8f, 5.2f);
        Assert.NotEqual(0, line[2].Y);
        Assert.Equal(0, line[2].Z);
        Lifetime.DestroyNow(source);
        Lifetime.DestroyNow(end);
    }

    [Fact]
    public void The_bump_picture_goes_with_its_last_user()
    {
        var bump = ShaderProperty.Id("_SSBump");
        var shared = WorldBumpAndUVOffsetTarget.Instance;
        var picture = shared.Request();
        Assert.Same(picture, shared.Request());
        // Two requests need two releases: the global texture stays after the first, is null after
        // the second, and a third throws.
        shared.Release(picture);
        Assert.Same(picture, ShaderGlobals.GetTexture(bump));
        shared.Release(picture);
        Assert.Null(ShaderGlobals.GetTexture(bump));
        Assert.Throws<ArgumentException>(() => shared.Release(picture));
    }
}
