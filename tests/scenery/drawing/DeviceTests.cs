/*
 * Checks what the pipeline asks of the graphics device and what then stands in the picture. A test
 * opens a gallery, puts objects into the scene, runs some frames and reads either the device's
 * record of draws or the pixels themselves. Device, pipeline and scene are reached through static
 * members, so the gallery has to be open before anything is put into it. PutCrowd supplies the
 * scene for the tests about batching and size, and Preparation records its own commands for the
 * one about programs.
 */
using System.Runtime.InteropServices;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Gallery.Tests.Drawing;

public partial class DeviceTests
{
    [Fact]
    public void OpenGL_is_asked_the_same_as_the_recorder()
    {
        using var gallery = new Gallery(640, 360);
        PutCrowd(30);
        gallery.Run(2);
        // The first two frames may hold work that is done once, such as making meshes and
        // programs. Forgetting them leaves one settled frame to compare, and the recorder below
        // gets the same two frames ahead.
        Gallery.Device.Forget();
        gallery.Run();
        var asked = Gallery.Device.Log.ToArray();

        // The recorder takes the gallery's size, so that both logs tell of the same scene at the
        // same size.
        var recorder = new RecordingDevice { WindowSize = (640, 360) };
        Pipeline.Start(recorder);
        gallery.Run(2);
        recorder.Forget();
        gallery.Run();

        Assert.Equal(asked, recorder.Log);
    }

    [Fact]
    public void Ten_thousand_things_of_three_kinds_are_a_handful_of_draws()
    {
        using var gallery = new Gallery(640, 360);
        PutCrowd(10_000);
        gallery.Run();

        var draws = Gallery.Device.Draws.Where(draw => draw.Call.Mesh != Mesh.Quad).ToArray();
        // Quads are left out here because they are not part of the crowd. The remaining draws must
        // be one for each mesh, with 3334, 3333 and 3333 instances.
        Assert.Equal(3, draws.Length);
        Assert.Equal(10_000, draws.Sum(draw => draw.Call.Count));
        Assert.True(Gallery.Device.Draws.Count < 20);
    }

    [Fact]
    public void A_broken_mesh_and_a_faulty_request_cost_only_their_own_draws()
    {
        using var gallery = new Gallery(640, 360);
        var material = new Material(Shader.Find("Unlit")!);
        new GameObject("Camera").AddComponent<Camera>().Transform.Position = new(0, 0, -10);
        for (var i = 0; i < 2; i++)
        {
            var mesh = new Mesh { Positions = [new(-9, -9, 0), new(0, 9, 0), new(9, -9, 0)] };
            // The first mesh points at vertex 7 though it has three. The second is whole, and its
            // triangle covers the middle of the window, where the test looks.
            mesh.SetIndices(i == 0 ? [0, 1, 7] : [0, 1, 2]);
            var renderer = new GameObject("Thing").AddComponent<MeshRenderer>();
            renderer.Mesh = mesh;
            renderer.SharedMaterial = material;
            // Sub-mesh 3 is asked of a mesh that was given a single list of indices, so this
            // request is faulty for both meshes.
            DrawRequests.DrawInstanced(mesh, subMesh: 3, material,
                [float4x4.Transformation(new(0, 0, -5), Quaternion.Identity, float3.One)]);
        }
        gallery.Run();

        Assert.NotEqual((0, 0, 0), Gallery.Look()[320, 180]);
    }

    [Fact]
    public void What_is_seen_through_leaves_no_hole_in_a_portrait()
    {
        using var gallery = new Gallery(640, 360);
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.Target = new(32, 32, depthBits: 24);
        // The default colour has an alpha of 0, so the corner that no pane covers must still read
        // 0 at the end.
        camera.ClearColour = default;
        camera.Transform.Position = new(0, 0, -2);
        foreach (var (place, opacity) in ((float, float)[])[(0, 1), (-1, 0.25f)])
        {
            var pane = new GameObject("Pane").AddComponent<MeshRenderer>();
            (pane.Mesh, pane.SharedMaterial, pane.Transform.Position) =
                (Mesh.Quad, new(Shader.Find("Unlit")!) { Colour = new(1, 1, 1, opacity) }, new(0, 0, place));
            if (opacity == 1)
                continue;
            // Only the nearer pane comes here. Blending alpha like the colours would leave 0.25 *
            // 0.25 + 1 * 0.75 = 0.81, about 207, where the test wants the full 255 of the pane
            // behind.
            pane.SharedMaterial.RenderQueue = 3000;
            pane.SharedMaterial.SetInt(ShaderProperty.Id("_SrcFactor"), (int)BlendFactor.SourceAlpha);
            pane.SharedMaterial.SetInt(ShaderProperty.Id("_DstFactor"), (int)BlendFactor.OneMinusSourceAlpha);
        }
        gallery.Run();

        var pixels = new byte[32 * 32 * 4];
        Gallery.Device.Read(camera.Target, pixels);
        Assert.Equal(0, pixels[3]);
        Assert.Equal(255, pixels[(16 * 32 + 16) * 4 + 3]);
    }

    [Fact]
    public void A_program_that_draws_nothing_yet_leaves_the_next_draw_to_its_own()
    {
        using var gallery = new Gallery(64, 64);
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.IsInterface = true;
        camera.Transform.Position = new(0, 0, -2);
        camera.GameObject.AddComponent<Preparation>();
        gallery.Run();
        // Red may fall short by up to 15, but green must be exactly 0, because the green pane
        // shows as soon as the red draw is lost.
        Assert.Equal((255, 0, 0), Gallery.Look()[32, 32], (wanted, seen) => wanted.Item1 - seen.Item1 < 16 && wanted.Item2 == seen.Item2);
    }

    [Theory]
    [InlineData(1, 1)]
    [InlineData(360, 780)]
    [InlineData(1600, 300)]
    public void The_window_can_have_any_size(int width, int height)
    {
        using var gallery = new Gallery(640, 360);
        PutCrowd(30);
        // One frame at the old size comes first, so that the change meets a pipeline that has
        // already drawn.
        gallery.Run();
        Gallery.Resize(width, height);
        gallery.Run(2);

        var picture = Gallery.Look();
        Assert.Equal(width, picture.Width);
        Assert.Equal(height, picture.Height);
        Assert.Equal((0x40, 0x50, 0x60), picture[0, 0], (wanted, seen) => Math.Abs(wanted.Item1 - seen.Item1) < 16
            && Math.Abs(wanted.Item3 - seen.Item3) < 16);
        gallery.ShouldBeSound();
    }

    [Fact]
    public void The_screen_sleeps_only_where_the_game_lets_it()
    {
        using var gallery = new Gallery(640, 360);
        foreach (var isAwake in (ReadOnlySpan<bool>)[true, false])
        {
            // The setting is static. Going from true to false also leaves it at false for whatever
            // runs next.
            Engine.Machine.Screen.NeverSleeps = isAwake;
            gallery.Run();
            Assert.Equal(!isAwake, IsScreenSaverEnabled());
        }
    }

    /// <summary>
    /// Asks SDL itself, not the engine's own property. SDL's bool is one byte, hence U1 for the
    /// result.
    /// </summary>
    [LibraryImport("SDL3", EntryPoint = "SDL_ScreenSaverEnabled")]
    [return: MarshalAs(UnmanagedType.U1)]
    private static partial bool IsScreenSaverEnabled();

    /// <summary>Three kinds of thing in a field that the camera sees as a whole.</summary>
    private static void PutCrowd(int count)
    {
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.ClearColour = Colour.FromHex("#405060");
        camera.Transform.Position = new(0, 0, -10);
        var material = new Material(Shader.Find("Lit")!);
        var meshes = Enumerable.Range(1, 3).Select(i => new Mesh
        {
            Name = $"Kind {i}",
            Positions = [new(0, 0, 0), new(0, 0.02f * i, 0), new(0.02f, 0, 0)],
        }).ToArray();
        // The smallest square that holds them all: 30 things need a side of 6, and 10,000 a side
        // of 100.
        var side = (int)MathF.Ceiling(MathF.Sqrt(count));
        for (var i = 0; i < count; i++)
        {
            var renderer = new GameObject("Thing").AddComponent<MeshRenderer>();
            renderer.Mesh = meshes[i % 3];
            renderer.SharedMaterial = material;
            // The grid is 4 units wide whatever the count. With a side of 6 the step is 0.67, and
            // thing 29, column 5 of row 4, lands at (1.33, 0.67).
            renderer.Transform.Position = new float3(i % side, i / side, 0) * (4f / side) - new float3(2, 2, 0);
        }
    }

    /// <summary>Draws a green pane and a red one before it. Between them it gets a program ready that nothing else needs.</summary>
    private sealed class Preparation : Behaviour, ICameraDrawnHandler
    {
        public void OnCameraDrawn(CameraFrame frame)
        {
            // Three points in one place cover no pixel, so this draw can only matter through the
            // program it needs.
            var nothing = new Mesh { Positions = new float3[3] };
            nothing.SetIndices([0, 1, 2], new SubMesh(3, 0));
            var rare = new Material(Shader.Find("Lit")!);
            foreach (var keyword in (string[])["_RIM", "_DETAIL", "_PACK_SHADOW_MAP_ON"])
                rare.SetKeyword(keyword, true);
            var closer = float4x4.Transformation(new(0, 0, -0.5f), Quaternion.Identity, float3.One);
            var commands = CommandList.Take("Preparation");
            commands.DrawMesh(Mesh.Quad, float4x4.Identity, new(Shader.Find("Unlit")!) { Colour = new(0, 1, 0, 1) });
            commands.DrawMesh(nothing, float4x4.Identity, rare, pass: 0);
            commands.DrawMesh(Mesh.Quad, closer, new(Shader.Find("Unlit")!) { Colour = new(1, 0, 0, 1) });
            frame.Submit(commands);
            commands.Return();
        }
    }
}
