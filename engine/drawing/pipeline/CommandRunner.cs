/*
 * Carries out the commands of a list one after another against the drawing device. Run hands the
 * list's instance data to the device, then sends each command through the switch; names are looked
 * up among the temporaries and material states are read only at that point. Choosing a target
 * merely notes it in _nextTarget, and whatever clears, copies or draws calls UseTarget first to
 * set it. The view, the temporaries and the chosen target outlive a single list, so a later list
 * starts with what an earlier one left. ReleaseTemporaries ends the life of targets that are still
 * held.
 */
using System.Runtime.InteropServices;
using Engine.Machine;
using Engine.Maths;

namespace Engine.Drawing;

/// <summary>Carries out command lists: finds out what names and materials stand for at this moment, and asks the device.</summary>
internal sealed class CommandRunner(IDrawingDevice device)
{
    /// <summary>
    /// Keyed by shader property, the same number under which the target is set in ShaderGlobals.
    /// Forget has to be called for an entry that is removed, or the target isn't returned to the
    /// pool.
    /// </summary>
    private readonly Dictionary<int, RenderTexture> _temporaries = [];
    private readonly Material _copy = new(Shader.Get("Copy"));
    private ViewValues _view;
    /// <summary>
    /// Shared by all draws: FindSeen overwrites it from the start, so the part list of one draw is
    /// valid only until the next call.
    /// </summary>
    private SubMesh[] _seen = new SubMesh[64];
    /// <summary>The target that was chosen but not yet set on the device, so that passes that draw nothing cost nothing.</summary>
    private (RenderTexture Colour, RenderTexture? Depth)? _nextTarget;

    /// <summary>Shows some cells of meshes already, which are then not drawn.</summary>
    public StillGround? Ground { private get; set; }

    /// <summary>
    /// The commands hold only offsets into the list's instance data, so the device needs that data
    /// before the first draw.
    /// </summary>
    public void Run(CommandList commands)
    {
        device.SetInstances(commands.Instances.Data, commands.Instances.Arrays);
        foreach (ref readonly var command in commands.Commands)
        {
            // A faulty request, say for a sub-mesh that isn't there, must not cost the picture.
            try { Run(commands, command); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
    }

    public void SetView(in ViewValues view)
    {
        _view = view;
        device.SetView(view);
    }

    /// <summary>
    /// If the colour target can't be found, for instance because its temporary was already
    /// released, the previous choice stays in force. A depth target that can't be found becomes
    /// null.
    /// </summary>
    public void SetTarget(TargetId colour, TargetId depth)
    {
        if (Find(colour) is RenderTexture target)
            _nextTarget = (target, Find(depth) as RenderTexture);
    }

    /// <summary>
    /// The device clears the target it has set, so a pending one must be set first, or the previous
    /// target would be cleared.
    /// </summary>
    public void Clear(ClearFlags what, float4 colour)
    {
        UseTarget();
        device.Clear(what, colour);
    }

    public void Copy(RenderTexture source, RenderTexture target)
    {
        UseTarget();
        device.Copy(source, target);
    }

    public void Read(RenderTexture source, Span<byte> pixels) => device.Read(source, pixels);

    /// <summary>Releases the temporary targets that passes have not released themselves.</summary>
    public void ReleaseTemporaries()
    {
        foreach (var (name, target) in _temporaries)
            Forget(name, target);
        _temporaries.Clear();
    }

    /// <summary>
    /// The meaning of First, Pass and Vector depends on the kind: First is a property, a set of
    /// clear flags or an offset into the instance data, and Pass is the kernel for compute
    /// commands.
    /// </summary>
    private void Run(CommandList commands, in Command command)
    {
        switch (command.Kind)
        {
            case CommandKind.SetTarget:
                SetTarget(command.Source, command.Target);
                break;
            case CommandKind.ClearTarget:
                Clear((ClearFlags)command.First, command.Vector);
                break;
            case CommandKind.GetTemporary:
                // A name holds one target at a time. The old one goes back before the new one is
                // taken; without the removal, the Add below would throw on the duplicate name.
                if (_temporaries.Remove(command.First, out var old))
                    Forget(command.First, old);
                var made = RenderTexture.TakeTemporary(command.Description);
                _temporaries.Add(command.First, made);
                ShaderGlobals.Set(command.First, made);
                break;
            case CommandKind.ReleaseTemporary:
                if (_temporaries.Remove(command.First, out var released))
                    Forget(command.First, released);
                break;
            case CommandKind.Blit:
                Blit(command);
                break;
            case CommandKind.Draw:
                Draw(commands, command);
                break;
            case CommandKind.SetView:
                // Offsets count float4 values, and a matrix takes four: the slice of 8 is the view
                // followed by the projection, in the order in which the list stored them.
                var matrices = MemoryMarshal.Cast<float4, float4x4>(commands.Instances.Data.Slice(command.First, 8));
                // Only the two matrices change, the other values of the view stay. The new view
                // also holds for later lists, until SetView is called again.
                SetView(_view with { View = matrices[0], Projection = matrices[1] });
                break;
            case CommandKind.SetGlobalTexture:
                ShaderGlobals.Set(command.First, Find(command.Source));
                break;
            case CommandKind.SetGlobalVector:
                ShaderGlobals.Set(command.First, command.Vector);
                break;
            case CommandKind.SetComputeVector:
                command.Compute!.Set(command.First, command.Vector);
                break;
            case CommandKind.SetComputeTexture:
                command.Compute!.Set(command.Pass, command.First, Find(command.Source));
                break;
            case CommandKind.Dispatch:
                device.Compute(command.Compute!, command.Pass, new((int)command.Vector.X, (int)command.Vector.Y, (int)command.Vector.Z));
                break;
        }
    }

    private void UseTarget()
    {
        if (_nextTarget is not var (colour, depth))
            return;
        // Forgotten once it is set, so that several draws into one target set it on the device
        // only once.
        _nextTarget = null;
        device.SetTarget(colour, depth);
    }

    private void Draw(CommandList commands, in Command command)
    {
        var (mesh, material) = (command.Mesh!, command.Material!);
        ReadOnlyMemory<SubMesh> seen = default;
        // Only meshes with cells are looked at more closely here. Whole draws skip this, because
        // cells outside this view may still matter to the other one.
        if (!command.IsWhole && mesh.Cells.Length > 0)
        {
            var places = MemoryMarshal.Cast<float4, float4x4>(commands.Instances.Data.Slice(command.First, command.Count * 4));
            // Several instances share one draw and so can't each have their own list of parts:
            // they are drawn completely or not at all. A single instance is narrowed down to its
            // seen cells.
            if (places.Length > 1)
            {
                if (AreShown(mesh.Cells, places))
                    return;
            }
            else
            {
                seen = FindSeen(mesh.Cells, places[0]);
                if (seen.IsEmpty)
                    return;
            }
        }
        // The command's own settings take precedence over the material's. They change only this
        // copy of the state, so the material stays as it is for other draws.
        var state = material.State;
        if (command.Depth is { } depth)
            state = state with { Depth = depth.Compare, WritesDepth = depth.Writes };
        if (command.Stencil is { } stencil)
            state = state with { Stencil = stencil };
        if (command.Cull is { } cull)
            state = state with { Cull = cull };
        Draw(new DrawCall(mesh, command.SubMesh, material, command.Pass, state, command.Count, command.First,
            command.FirstArray, command.ArrayCount, command.ReceivesShadows)
        { Source = command.Source.Texture, Seen = seen });
    }

    /// <summary>Neighbours in the mesh are one part.</summary>
    private ReadOnlyMemory<SubMesh> FindSeen(ReadOnlySpan<MeshCell> cells, in float4x4 toWorld)
    {
        // The array only grows. One entry for each cell is always enough, since joining can only
        // make the list shorter.
        if (_seen.Length < cells.Length)
            _seen = new SubMesh[cells.Length];
        var planes = new Frustum(_view.Projection * _view.View);
        var count = 0;
        foreach (ref readonly var cell in cells)
        {
            // The frustum is asked first, so the ground is asked only for cells that are in view.
            if (!planes.Sees((cell.Min, cell.Max), toWorld, out _) || Ground?.Shows(cell, toWorld) == true)
                continue;
            // Parts are joined when one ends where the next begins: indices 0 to 5 and 6 to 11
            // become one part of 12 from 0. If the cell between them is left out, the next part
            // starts an entry of its own.
            if (count > 0 && _seen[count - 1] is var last && last.FirstIndex + last.IndexCount == cell.Part.FirstIndex)
                _seen[count - 1] = last with { IndexCount = last.IndexCount + cell.Part.IndexCount };
            else
                _seen[count++] = cell.Part;
        }
        return _seen.AsMemory(0, count);
    }

    /// <summary>Whether the ground's picture shows all these instances as they are now. Otherwise all are drawn, in one go.</summary>
    private bool AreShown(ReadOnlySpan<MeshCell> cells, ReadOnlySpan<float4x4> places)
    {
        if (Ground is not { } ground)
            return false;
        var areShown = true;
        foreach (ref readonly var place in places)
        {
            // The ground counts what it is asked for, and so is asked for all.
            foreach (ref readonly var cell in cells)
                areShown &= ground.Shows(cell, place);
        }
        return areShown;
    }

    /// <summary>Draws with one pass of a material, or with all for -1.</summary>
    private void Draw(in DrawCall call)
    {
        UseTarget();
        if (call.Pass >= 0)
        {
            device.Draw(call);
            return;
        }
        // The target was set once above and serves all passes, which run in the shader's order.
        for (var pass = 0; pass < call.Material.Shader.Passes.Count; pass++)
            device.Draw(call with { Pass = pass });
    }

    private void Blit(in Command command)
    {
        if (Find(command.Target) is not RenderTexture target)
            return;
        var source = Find(command.Source);
        // A target blitted onto itself without a material would not change, so nothing is done.
        // With a material, it reads from a copy, which needs neither depth nor several samples.
        if (source == target)
        {
            if (command.Material is null)
                return;
            // Nothing can be read and written at once.
            var copy = RenderTexture.TakeTemporary(target.Description with { DepthBits = 0, Samples = 1 });
            device.Copy(target, copy);
            RenderTexture.ReturnTemporary(copy);
            source = copy;
        }
        // The device can copy directly only if both descriptions agree in all but depth and the
        // source has one sample. Otherwise, say for a different size, the copy material draws the
        // picture over the target.
        if (command.Material is null && source is RenderTexture { Samples: 1 } picture
            && picture.Description with { DepthBits = target.Description.DepthBits } == target.Description)
        {
            device.Copy(picture, target);
            // The target stays chosen, just as after a drawn blit, so what is drawn next lands in
            // it either way.
            _nextTarget = (target, null);
            return;
        }
        DrawOver(source, target, command.Material ?? _copy, command.Pass, command.First);
    }

    /// <summary>
    /// The quad has to cover every pixel whatever the material says, hence no culling and no depth
    /// test or writing. The matrix is the offset of the identity that the list stored for this
    /// blit.
    /// </summary>
    private void DrawOver(Texture? source, RenderTexture target, Material material, int pass, int matrix)
    {
        _nextTarget = (target, null);
        var state = material.State with { Cull = CullMode.None, Depth = CompareFunction.Always, WritesDepth = false };
        Draw(new DrawCall(Mesh.Quad, 0, material, pass, state, 1, matrix, 0, 0, false) { Source = source });
    }

    /// <summary>
    /// Names are stored one higher than the property, so that 0, as in a default id, means no name:
    /// name 8 looks up property 7. An unknown name gives null.
    /// </summary>
    private Texture? Find(TargetId id) => id.Name == 0 ? id.Texture : _temporaries.GetValueOrDefault(id.Name - 1);

    private static void Forget(int name, RenderTexture target)
    {
        // The global may have been set to another texture since, which must stay. If it still is
        // this target, it is cleared before the target goes back to the pool, where others can
        // take it.
        if (ShaderGlobals.GetTexture(name) == target)
            ShaderGlobals.Set(name, (Texture?)null);
        RenderTexture.ReturnTemporary(target);
    }
}
