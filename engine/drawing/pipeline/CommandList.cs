using System.Runtime.InteropServices;
using Engine.Maths;

namespace Engine.Drawing;

/// <summary>What is drawn first: opaque surfaces from front to back, or transparent ones from back to front.</summary>
public enum DrawOrder { FrontToBack, BackToFront }

/// <summary>Which of the seen renderers are drawn, and what is drawn otherwise than their materials say.</summary>
public readonly record struct DrawSettings()
{
    /// <summary>The passes of the materials' shaders that are drawn. Not asked with an override material.</summary>
    public string Tag { get; init; } = Shader.ForwardTag;

    public Material? OverrideMaterial { get; init; }
    public int OverridePass { get; init; }

    /// <summary>The lowest and the highest queue.</summary>
    public (int From, int To) Queues { get; init; } = (0, int.MaxValue);

    public uint LayerMask { get; init; } = uint.MaxValue;
    public DrawOrder Order { get; init; }

    /// <summary>Leaves out what casts no shadow.</summary>
    public bool CastersOnly { get; init; }

    /// <summary>Leaves out all meshes but those that are divided into cells.</summary>
    internal bool GroundOnly { get; init; }

    public (CompareFunction Compare, bool Writes)? Depth { get; init; }
    public StencilState? Stencil { get; init; }
}

/// <summary>
/// Requests to the graphics device, written down in order and carried out when the list is submitted, as often as wanted. Matrices and
/// the contents of blocks are copied at the call; materials are read when the list is carried out.
/// </summary>
public sealed class CommandList(string name = "")
{
    private static readonly Stack<CommandList> Pool = [];

    private readonly List<Command> _commands = [];

    public string Name { get; private set; } = name;

    internal void Add(in Command command) => _commands.Add(command);

    internal ReadOnlySpan<Command> Commands => CollectionsMarshal.AsSpan(_commands);
    internal InstanceStore Instances { get; } = new();

    /// <summary>Takes an empty list from the pool. <see cref="Return"/> gives it back.</summary>
    public static CommandList Take(string name)
    {
        if (!Pool.TryPop(out var list))
            return new(name);
        list.Name = name;
        return list;
    }

    public void Return()
    {
        Clear();
        Pool.Push(this);
    }

    public void Clear()
    {
        _commands.Clear();
        Instances.Clear();
    }

    /// <summary>Draws into this target from now on. Without a depth target, the colour target's own is used, if it has any.</summary>
    public void SetTarget(TargetId colour, TargetId depth = default) =>
        _commands.Add(new() { Kind = CommandKind.SetTarget, Source = colour, Target = depth });

    public void ClearTarget(ClearFlags what, float4 colour) =>
        _commands.Add(new() { Kind = CommandKind.ClearTarget, First = (int)what, Vector = colour });

    /// <summary>Makes a target that lives under this name, for shaders too, until it is released or the camera is done.</summary>
    public void GetTemporary(int property, in TargetDescription description) =>
        _commands.Add(new() { Kind = CommandKind.GetTemporary, First = property, Description = description });

    public void ReleaseTemporary(int property) => _commands.Add(new() { Kind = CommandKind.ReleaseTemporary, First = property });

    /// <summary>
    /// Draws the source over the whole target through a material, which finds it as "_MainTex"; pass -1 means all passes.
    /// Without a material it is a plain copy, without a source the material alone decides.
    /// </summary>
    public void Blit(TargetId source, TargetId target, Material? material = null, int pass = -1) =>
        _commands.Add(new()
        {
            Kind = CommandKind.Blit,
            Source = source,
            Target = target,
            Material = material,
            Pass = pass,
            First = Instances.Add([float4x4.Identity]),
        });

    /// <summary>A picture takes the place of the material's "_MainTex", so that many can be drawn with one material.</summary>
    public void DrawMesh(
        Mesh mesh, in float4x4 matrix, Material material, int subMesh = 0, int pass = -1,
        PropertyBlock? block = null, Texture? picture = null) =>
        DrawInstanced(mesh, subMesh, material, pass, new(in matrix), block, picture);

    public void DrawInstanced(
        Mesh mesh, int subMesh, Material material, int pass, ReadOnlySpan<float4x4> matrices,
        PropertyBlock? block = null, Texture? picture = null)
    {
        if (matrices.IsEmpty)
            return;
        var first = Instances.Add(matrices);
        var (firstArray, arrayCount) = Instances.Add(block, matrices.Length);
        _commands.Add(new()
        {
            Kind = CommandKind.Draw,
            Source = picture,
            Mesh = mesh,
            SubMesh = subMesh,
            Material = material,
            Pass = pass,
            First = first,
            Count = matrices.Length,
            FirstArray = firstArray,
            ArrayCount = arrayCount,
            ReceivesShadows = true,
        });
    }

    /// <summary>Shaders tell several copies apart by their instances.</summary>
    public void DrawRenderer(Renderer renderer, Material material, int copies)
    {
        if (renderer.Show(Pipeline.Viewer ?? Camera.Main, out var place) is not { } mesh)
            return;
        Span<float4x4> places = stackalloc float4x4[copies];
        places.Fill(place);
        DrawInstanced(mesh, 0, material, -1, places);
    }

    /// <summary>Draws what was found for a camera or another view.</summary>
    public void DrawRenderers(Culling seen, in DrawSettings settings) => seen.Draw(this, settings);

    /// <summary>Draws from here on through another view than the camera's.</summary>
    public void SetView(in float4x4 view, in float4x4 projection) =>
        _commands.Add(new() { Kind = CommandKind.SetView, First = Instances.Add([view, projection]) });

    public void SetGlobal(int property, TargetId texture) =>
        _commands.Add(new() { Kind = CommandKind.SetGlobalTexture, First = property, Source = texture });

    public void SetGlobal(int property, float4 value) =>
        _commands.Add(new() { Kind = CommandKind.SetGlobalVector, First = property, Vector = value });

    public void SetComputeVector(ComputeShader shader, int property, float4 value) =>
        _commands.Add(new() { Kind = CommandKind.SetComputeVector, Compute = shader, First = property, Vector = value });

    public void SetComputeTexture(ComputeShader shader, int kernel, int property, TargetId texture) =>
        _commands.Add(new() { Kind = CommandKind.SetComputeTexture, Compute = shader, Pass = kernel, First = property, Source = texture });

    public void Dispatch(ComputeShader shader, int kernel, int groupsX, int groupsY, int groupsZ) =>
        _commands.Add(new() { Kind = CommandKind.Dispatch, Compute = shader, Pass = kernel, Vector = new(groupsX, groupsY, groupsZ, 0) });
}

internal enum CommandKind : byte
{
    SetTarget, ClearTarget, GetTemporary, ReleaseTemporary, Blit, Draw, SetView,
    SetGlobalTexture, SetGlobalVector, SetComputeVector, SetComputeTexture, Dispatch,
}

internal struct Command
{
    public CommandKind Kind;
    public TargetId Source, Target;
    public TargetDescription Description;
    public Mesh? Mesh;
    public Material? Material;
    public ComputeShader? Compute;
    public float4 Vector;
    public int SubMesh, Pass, First, Count, FirstArray, ArrayCount;
    public bool ReceivesShadows;
    /// <summary>Whether all cells of the mesh are drawn, because another view than the list's looks at them, as for shadows.</summary>
    public bool IsWhole;
    public (CompareFunction Compare, bool Writes)? Depth;
    public StencilState? Stencil;
    public CullMode? Cull;
}
