using Engine.Machine;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>
/// Puts the models below its object into the interface: they are drawn as one thing at this place of the sorted list, over whatever lies
/// below, and not as a part of the scene.
/// </summary>
public sealed class SortingGroup : Behaviour
{
    private static readonly List<SortingGroup> Groups = [];

    private readonly GroupDraw _draw;
    [NonSerialized] private readonly List<Renderer> _renderers = [];

    public SortingGroup() => _draw = new(this);

    public int Order { get; set; }

    internal static int Round { get; private set; }

    /// <summary>Looks up what belongs to each group in this frame.</summary>
    internal static void Gather()
    {
        Round++;
        foreach (var group in Groups)
        {
            group._renderers.Clear();
            group.Collect(group.GameObject);
            (group._draw.Order, group._draw.Layer) = (group.Order, group.GameObject.Layer);
            foreach (var renderer in group._renderers)
                renderer.MarkSorted();
            group._renderers.Sort(ByQueue);
        }
    }

    /// <summary>What lies below an inner group is drawn by that one.</summary>
    private void Collect(GameObject thing)
    {
        if (!thing.IsActive || thing.GetComponent<SortingGroup>() is { Enabled: true } inner && inner != this)
            return;
        thing.GetComponents(_renderers);
        foreach (var child in thing.Transform.Children)
            Collect(child.GameObject);
    }

    protected override void OnEnabled()
    {
        Groups.Add(this);
        SortedDraws.Add(_draw);
    }

    protected override void OnDisabled()
    {
        Groups.Remove(this);
        SortedDraws.Remove(_draw);
    }

    private static readonly Comparison<Renderer> ByQueue =
        (a, b) => (a.SharedMaterial?.RenderQueue ?? 0, a.Sorting).CompareTo((b.SharedMaterial?.RenderQueue ?? 0, b.Sorting));

    private sealed class GroupDraw(SortingGroup group) : SortedDraw
    {
        public override void Record(CommandList commands)
        {
            commands.ClearTarget(ClearFlags.Depth, default);
            foreach (var renderer in group._renderers)
            {
                // A renderer that can't be shown must not cost the rest of the model.
                try { Record(commands, renderer); }
                catch (Exception exception) { ConsoleLog.Exception(exception); }
            }
        }

        private static void Record(CommandList commands, Renderer renderer)
        {
            if (!renderer.IsActiveAndEnabled || renderer.Show(Pipeline.Viewer, out var place) is not { IsDestroyed: false } mesh)
                return;
            var materials = renderer.SharedMaterials;
            for (var part = 0; part < mesh.SubMeshCount && part < materials.Length; part++)
            {
                if (!Lifetime.IsMissing(materials[part]) && materials[part].Shader.FindPass(Shader.ForwardTag) is var pass and >= 0)
                    commands.DrawMesh(mesh, place, materials[part], part, pass);
            }
        }
    }
}
