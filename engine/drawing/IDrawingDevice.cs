using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>
/// What all shaders know about the view that is drawn. A finished picture takes colours as the screen shows them, others in linear light.
/// </summary>
public readonly record struct ViewValues(float4x4 View, float4x4 Projection, int Width, int Height, bool IsFinished, bool HasHaze = false);

/// <summary>One draw of any number of instances. FirstMatrix and FirstArray are places in what SetInstances was given.</summary>
public readonly record struct DrawCall(
    Mesh Mesh, int SubMesh, Material Material, int Pass, RenderState State,
    int Count, int FirstMatrix, int FirstArray, int Arrays, bool ReceivesShadows)
{
    /// <summary>A picture that takes the place of the material's "_MainTex".</summary>
    public Texture? Source { get; init; }

    /// <summary>The parts of the mesh that are drawn; empty for the whole sub-mesh.</summary>
    public ReadOnlyMemory<SubMesh> Seen { get; init; }
}

/// <summary>
/// The little that is asked of a graphics device. Meshes, textures and materials are handed over as they are: the device keeps its own
/// copies and renews them when their versions have grown.
/// </summary>
public interface IDrawingDevice : IDisposable
{
    /// <summary>The size of the window in pixels; 0 x 0 while it is minimised.</summary>
    (int Width, int Height) WindowSize { get; }

    bool CanDrawInto(TextureFormat format);

    /// <summary>Everything is drawn here from now on. Without a depth target the colour target's own is used.</summary>
    void SetTarget(RenderTexture colour, RenderTexture? depth);

    void Clear(ClearFlags what, float4 colour);

    void SetView(in ViewValues view);

    /// <summary>The matrices and block values of the draws that follow.</summary>
    void SetInstances(ReadOnlySpan<float4> data, ReadOnlySpan<InstanceArray> arrays);

    void Draw(in DrawCall call);

    void Compute(ComputeShader shader, int kernel, int3 groups);

    /// <summary>Copies the whole picture, and its depth, into one that is made alike.</summary>
    void Copy(RenderTexture source, RenderTexture target);

    /// <summary>Reads the pixels back, from the lowest row up.</summary>
    void Read(RenderTexture source, Span<byte> pixels);

    void Present(RenderTexture picture);

    /// <summary>Frees the device's copy of a mesh, texture or shader.</summary>
    void Free(EngineObject resource);
}
