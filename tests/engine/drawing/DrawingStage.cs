using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Engine.Tests.Objects;

namespace Engine.Tests.Drawing;

/// <summary>A stage whose frames are drawn on a recorder by one camera that looks along z.</summary>
public sealed class DrawingStage : Stage
{
    public DrawingStage()
    {
        Pipeline.Start(Device);
        Camera = new GameObject("Camera").AddComponent<Camera>();
    }

    public RecordingDevice Device { get; } = new();
    public Camera Camera { get; }

    /// <summary>What the last frame drew of the scene and the interface, without full-screen pictures.</summary>
    public List<RecordedDraw> Draw()
    {
        Device.Forget();
        RunFrame();
        return [.. Device.Draws.Where(draw => draw.Call.Mesh != Mesh.Quad)];
    }

    public static Mesh NewMesh(string name)
    {
        var mesh = new Mesh { Name = name, Positions = [new(0, 0, 0), new(0, 1, 0), new(1, 0, 0)] };
        mesh.SetIndices([0, 1, 2]);
        return mesh;
    }

    public static Material NewMaterial(string name = "Paint") => new(Shader.Find("Lit")!) { Name = name };

    public static MeshRenderer Put(Mesh mesh, Material material, float3 place)
    {
        var renderer = new GameObject(mesh.Name).AddComponent<MeshRenderer>();
        renderer.Mesh = mesh;
        renderer.SharedMaterial = material;
        renderer.Transform.Position = place;
        return renderer;
    }

    public static float4x4 At(float x, float y, float z) => float4x4.Transformation(new(x, y, z), Quaternion.Identity, float3.One);

    public override void Dispose()
    {
        base.Dispose();
        Pipeline.Stop();
    }
}
