using System.Runtime.InteropServices;
using Engine.Maths;

namespace Engine.Drawing;

/// <summary>Draws that code asks for during a frame and that the cameras carry out at its end.</summary>
public static class DrawRequests
{
    private static readonly List<Request> Requests = [];

    internal static InstanceStore Instances { get; } = new();

    internal static ReadOnlySpan<Request> All => CollectionsMarshal.AsSpan(Requests);

    /// <summary>
    /// Draws a mesh once for each matrix. Everything is copied at the call but the material. Without a camera all cameras draw it.
    /// </summary>
    public static void DrawInstanced(Mesh mesh, int subMesh, Material material,
        ReadOnlySpan<float4x4> matrices, PropertyBlock? block = null,
        ShadowCasting shadowCasting = ShadowCasting.On, bool receivesShadows = true, int layer = Layers.Default, Camera? camera = null)
    {
        // Without a device nobody would ever take them.
        if (matrices.IsEmpty || !Pipeline.IsStarted)
            return;
        var firstMatrix = Instances.Add(matrices);
        var (firstArray, arrays) = Instances.Add(block, matrices.Length);
        Requests.Add(new(new(mesh, subMesh, material, layer, shadowCasting, receivesShadows),
            camera, firstMatrix, matrices.Length, firstArray, arrays));
    }

    internal static void Clear()
    {
        Requests.Clear();
        Instances.Clear();
    }

    internal readonly record struct Request(DrawKey Key, Camera? Camera, int FirstMatrix, int Count, int FirstArray, int Arrays);
}

/// <summary>What draws must have in common to be joined.</summary>
internal readonly record struct DrawKey(
    Mesh Mesh, int SubMesh, Material Material, int Layer, ShadowCasting Casting, bool ReceivesShadows, int Sorting = 0);
