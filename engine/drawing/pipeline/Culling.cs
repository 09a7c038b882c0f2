/*
 * Gathers what one view has to draw and writes it into command lists. Collect starts afresh, sorts
 * visible renderers into groups by their DrawKey, adds the requests as groups of their own, and
 * lets Arrange lay out the matrices so that each group has one unbroken run. Draw can then be
 * called repeatedly with different settings: it filters and orders the groups and copies the
 * instances to the list's own store. DescribeGround and AddCasters read the same groups, so they
 * too depend on the last Collect.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Drawing.Models;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>
/// The renderers and requests that one view sees. Renderers with the same mesh and material are joined, so that each kind of thing is one
/// draw however often it stands in the scene.
/// </summary>
public sealed class Culling
{
    /// <summary>The highest queue that is drawn as opaque.</summary>
    public const int LastOpaqueQueue = 2500;

    private static readonly int Frame = ShaderProperty.Id("_frame");

    /// <summary>
    /// Leads from a key to its index in _groups. Requests and materials that can't be joined are
    /// not entered, so nothing is ever added to their groups.
    /// </summary>
    private readonly Dictionary<DrawKey, int> _groupOf = new(DrawKeyComparer.Instance);
    private readonly List<Group> _groups = [];
    /// <summary>
    /// One entry for each visible part of a renderer, in the order of finding. Arrange needs them
    /// all before it can tell where each group's run begins.
    /// </summary>
    private readonly List<(int Group, float Distance, float4x4 Matrix)> _seen = [];
    private readonly List<(int Queue, int Sorting, float Distance, int Mesh, int Group, int Instance)> _order = [];
    private readonly InstanceStore _instances = new();
    /// <summary>
    /// Runs parallel to the matrices of the renderers' groups, from FirstDistance on. It may be
    /// longer than what is in use, and values beyond that are left over from earlier views.
    /// </summary>
    private float[] _distances = [];

    internal void Collect(in float4x4 viewProjection, uint layerMask, Camera camera)
    {
        _groupOf.Clear();
        _groups.Clear();
        _seen.Clear();
        _instances.Clear();
        var planes = new Frustum(viewProjection);
        foreach (var renderer in CollectionsMarshal.AsSpan(Renderer.Active))
        {
            if ((layerMask >> renderer.GameObject.Layer & 1) == 0 || renderer.IsSorted)
                continue;
            // A renderer that can't be shown must not cost the picture.
            try { Add(renderer, planes, camera); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
        foreach (ref readonly var request in DrawRequests.All)
        {
            var key = request.Key;
            // The mask has one bit for each layer: mask 8 lets only layer 3 through, since 8 >> 3
            // & 1 is 1. A mesh or material may have been destroyed between the request and this
            // moment.
            if ((layerMask >> key.Layer & 1) == 0 || (request.Camera is not null && request.Camera != camera)
                || key.Mesh.IsDestroyed || key.Material.IsDestroyed)
                continue;
            // The fourth float4 of the first matrix is taken as the position. It alone decides the
            // distance of the whole request, whose instances are not tested against the frustum.
            var place = DrawRequests.Instances.Data.Slice(request.FirstMatrix + 3, 1)[0];
            // The data is copied to this store, so all groups can be read in the same way,
            // whichever source they came from.
            var (firstMatrix, firstArray) =
                _instances.Add(DrawRequests.Instances, request.FirstMatrix, request.Count, request.FirstArray, request.Arrays);
            _groups.Add(new(key)
            {
                Count = request.Count,
                FirstMatrix = firstMatrix,
                FirstArray = firstArray,
                Arrays = request.Arrays,
                Nearest = planes.DistanceOf(new(place.X, place.Y, place.Z)),
                IsRequest = true,
            });
        }
        // Comes last, because it works on a span over the groups, and no group may be added while
        // that is in use.
        Arrange();
    }

    internal void Draw(CommandList commands, in DrawSettings settings)
    {
        _order.Clear();
        var groups = CollectionsMarshal.AsSpan(_groups);
        for (var i = 0; i < groups.Length; i++)
        {
            ref var group = ref groups[i];
            var queue = group.Key.Material.RenderQueue;
            // Both ends of the queue range are included. Shadow draws leave out what casts none,
            // and other draws leave out what is there only for its shadow.
            if ((settings.LayerMask >> group.Key.Layer & 1) == 0 || queue < settings.Queues.From || queue > settings.Queues.To
                || (settings.GroundOnly && group.Key.Mesh.Cells.IsEmpty)
                || (settings.CastersOnly ? group.Key.Casting == ShadowCasting.Off : group.Key.Casting == ShadowCasting.ShadowsOnly))
                continue;
            var mesh = group.Key.Mesh.InstanceId;
            // Opaque groups are ordered as a whole by their nearest instance, marked by instance
            // -1. Transparent instances are entered singly, since those of one group may stand
            // before and behind others. Requests stay whole in either order.
            if (settings.Order == DrawOrder.FrontToBack || group.IsRequest)
                _order.Add((queue, group.Key.Sorting, group.Nearest, mesh, i, -1));
            else
            {
                for (var instance = 0; instance < group.Count; instance++)
                    _order.Add((queue, group.Key.Sorting, _distances[group.FirstDistance + instance], mesh, i, instance));
            }
        }
        _order.Sort(settings.Order == DrawOrder.FrontToBack ? FrontToBack : BackToFront);

        var ordered = CollectionsMarshal.AsSpan(_order);
        for (var i = 0; i < ordered.Length; i++)
        {
            var (_, _, _, _, index, instance) = ordered[i];
            ref readonly var group = ref groups[index];
            if (instance < 0)
            {
                var (firstMatrix, firstArray) =
                    commands.Instances.Add(_instances, group.FirstMatrix, group.Count, group.FirstArray, group.Arrays);
                Emit(commands, settings, group, firstMatrix, group.Count, firstArray);
                continue;
            }
            // Neighbours of one kind are still one draw.
            var first = commands.Instances.Data.Length;
            var count = 0;
            // Takes the following entries as long as they belong to the same group: the order A A
            // B A gives three draws, with 2, 1 and 1 instances. Joining across B would break the
            // order from back to front.
            for (; i + count < ordered.Length && ordered[i + count].Group == index; count++)
                _instances.Data.Slice(group.FirstMatrix + ordered[i + count].Instance * 4, 4).CopyTo(commands.Instances.Grow(4));
            // No arrays are passed on: only requests have them, and those were handled above.
            Emit(commands, settings, group, first, count, 0);
            // The loop itself steps on by one, so the run is skipped less one.
            i += count - 1;
        }
    }

    /// <summary>A number that changes with the meshes that are divided into cells, and with how and where they are drawn.</summary>
    internal int DescribeGround()
    {
        var sum = 0;
        foreach (ref readonly var group in CollectionsMarshal.AsSpan(_groups))
        {
            var (mesh, material) = (group.Key.Mesh, group.Key.Material);
            if (mesh.Cells.IsEmpty)
                continue;
            // The numbers are added up so that the order of the groups, which can change from view
            // to view, makes no difference. HashCode is seeded anew in each process, so the result
            // can only be compared within one run of the program.
            sum += HashCode.Combine(
                mesh.InstanceId, mesh.Version, material.InstanceId, material.Version, material.KeywordMask, group.Key.ReceivesShadows,
                group.Count, PlaceOf(group, 0));
        }
        return sum;
    }

    /// <summary>Adds all parts that cast shadows.</summary>
    internal void AddCasters(HashSet<ShadowCaster> casters)
    {
        foreach (ref readonly var group in CollectionsMarshal.AsSpan(_groups))
        {
            // Transparent things are left out by their queue. Those that are there only for their
            // shadow are kept.
            if (group.Key.Casting == ShadowCasting.Off || group.Key.Material.RenderQueue > LastOpaqueQueue)
                continue;
            var mesh = group.Key.Mesh;
            for (var i = 0; i < group.Count; i++)
            {
                var place = PlaceOf(group, i);
                // A mesh without motions is one caster with its whole bounds. With motions, each
                // part moves on its own and gets its own bounds and matrix.
                if (mesh.Motions is not { } motions)
                {
                    casters.Add(new(mesh, mesh.Bounds, place));
                    continue;
                }
                // Each row of the motions is one pose and each pixel one float4, so frame 3 at a
                // width of 12 starts at value 36.
                var pose = MemoryMarshal.Cast<byte, float4>(motions.Pixels).Slice(FrameOf(group, i) * motions.Width, motions.Width);
                var parts = mesh.PartBounds;
                // The part's matrix applies first, within the model, and the instance's then puts
                // it into the world.
                for (var part = 0; part < parts.Length; part++)
                    casters.Add(new(mesh, parts[part], place * ModelPose.GetMatrix(pose, part)));
            }
        }
    }

    private float4x4 PlaceOf(in Group group, int instance) =>
        MemoryMarshal.Cast<float4, float4x4>(_instances.Data.Slice(group.FirstMatrix + instance * 4, 4))[0];

    /// <summary>The row of the mesh's motions that an instance shows.</summary>
    private int FrameOf(in Group group, int instance)
    {
        foreach (var array in _instances.Arrays.Slice(group.FirstArray, group.Arrays))
        {
            // The array holds one packed float for each instance, while its start counts in float4
            // values. That is why the slice is taken before the cast and the instance is indexed
            // after it.
            if (array.Property == Frame)
                return (int)MemoryMarshal.Cast<float4, float>(_instances.Data[array.First..])[instance];
        }
        // Instances without this array, as with all renderers' groups, show the first row.
        return 0;
    }

    /// <summary>
    /// Sorting is ignored here. List.Sort doesn't keep equal entries in place, so the group's index
    /// settles ties.
    /// </summary>
    private static readonly Comparison<(int Queue, int Sorting, float Distance, int Mesh, int Group, int Instance)> FrontToBack =
        (a, b) => a.Queue != b.Queue ? a.Queue.CompareTo(b.Queue)
            : a.Distance != b.Distance ? a.Distance.CompareTo(b.Distance)
            : a.Group - b.Group;

    /// <summary>
    /// Queue and sorting rise, but the distance falls: of two things at 10 and 4, the one at 10 is
    /// drawn first. The last steps leave no two entries equal, so the unstable sort gives a
    /// definite order, and instances of one group at the same distance stay neighbours.
    /// </summary>
    private static readonly Comparison<(int Queue, int Sorting, float Distance, int Mesh, int Group, int Instance)> BackToFront =
        (a, b) => a.Queue != b.Queue ? a.Queue.CompareTo(b.Queue) : a.Sorting != b.Sorting ? a.Sorting.CompareTo(b.Sorting)
            : a.Distance != b.Distance ? b.Distance.CompareTo(a.Distance)
            // The groups' order changes whenever something else appears or goes: parts of one model would flicker.
            : a.Mesh != b.Mesh ? b.Mesh - a.Mesh
            : a.Group != b.Group ? a.Group - b.Group : a.Instance - b.Instance;

    /// <summary>
    /// The matrices must already be in the list's store, as the command only refers to them. Cells
    /// are not narrowed down for shadows, because IsWhole is set.
    /// </summary>
    private static void Emit(CommandList commands, in DrawSettings settings, in Group group, int firstMatrix, int count, int firstArray)
    {
        var (mesh, subMesh, material, _, _, receivesShadows, _) = group.Key;
        var command = new Command
        {
            Kind = CommandKind.Draw,
            Mesh = Simplify(mesh, settings),
            SubMesh = subMesh,
            Material = material,
            First = firstMatrix,
            Count = count,
            FirstArray = firstArray,
            ArrayCount = group.Arrays,
            ReceivesShadows = receivesShadows,
            IsWhole = settings.CastersOnly,
            Depth = settings.Depth,
            Stencil = settings.Stencil,
            // Baked models are closed: what faces away from the light lies behind what doesn't.
            Cull = settings.CastersOnly && mesh.Simpler != null ? CullMode.Back : null,
        };
        if (settings.OverrideMaterial is { } other)
        {
            command.Material = other;
            command.Pass = settings.OverridePass;
        }
        else
            command.Pass = material.Shader.FindPass(settings.Tag);
        // A material whose shader has no pass with this tag is left out. A negative override pass
        // also draws nothing here, unlike the -1 of other draws, which means all passes.
        if (command.Pass >= 0)
            commands.Add(command);
    }

    /// <summary>
    /// Follows the chain of simpler meshes by one or two steps. For a mesh A with simpler B and its
    /// simpler C, shadows use C, quick drawing uses B, or C if the world scale is below 1, and
    /// everything else uses A. Where C is missing, B takes its place.
    /// </summary>
    private static Mesh Simplify(Mesh mesh, in DrawSettings settings)
    {
        if (mesh.Simpler is not { } simpler || !settings.CastersOnly && !Pipeline.IsQuick)
            return mesh;
        return settings.CastersOnly || Pipeline.WorldScale < 1 ? simpler.Simpler ?? simpler : simpler;
    }

    private void Add(Renderer renderer, in Frustum planes, Camera camera)
    {
        if (renderer.Show(camera, out var matrix) is not { IsDestroyed: false } mesh
            || !planes.Sees(mesh.Bounds, matrix, out var distance))
            return;
        var materials = renderer.SharedMaterials;
        // Sub-meshes and materials are paired by index, and whatever has no partner is not drawn:
        // 3 sub-meshes with 2 materials give 2 entries. All parts share the distance of the whole
        // mesh.
        for (var part = 0; part < mesh.SubMeshCount && part < materials.Length; part++)
        {
            if (Lifetime.IsMissing(materials[part]))
                continue;
            var key = new DrawKey(
                mesh, part, materials[part], renderer.GameObject.Layer,
                renderer.ShadowCasting, renderer.ReceivesShadows, renderer.Sorting);
            _seen.Add((FindGroup(key), distance, matrix));
        }
    }

    private int FindGroup(in DrawKey key)
    {
        if (!key.Material.CanJoin)
        {
            // Each call makes a new group, even for an equal key, so such a material is drawn
            // separately for each renderer part.
            _groups.Add(new(key) { Nearest = float.MaxValue });
            return _groups.Count - 1;
        }
        // One lookup both finds and adds. The reference points into the dictionary, which must not
        // be changed until the index has been written; adding to _groups doesn't touch it.
        ref var group = ref CollectionsMarshal.GetValueRefOrAddDefault(_groupOf, key, out var isKnown);
        if (!isKnown)
        {
            group = _groups.Count;
            // Starts at the highest value, so that the first distance in Arrange replaces it.
            _groups.Add(new(key) { Nearest = float.MaxValue });
        }
        return group;
    }

    /// <summary>Copies the matrices of each group into one run.</summary>
    private void Arrange()
    {
        var groups = CollectionsMarshal.AsSpan(_groups);
        var seen = CollectionsMarshal.AsSpan(_seen);
        // First pass: counts the instances of each group and finds the nearest. Requests have no
        // entries here and keep their own values.
        foreach (ref readonly var one in seen)
        {
            ref var group = ref groups[one.Group];
            group.Count++;
            group.Nearest = MathF.Min(group.Nearest, one.Distance);
        }
        // The requests' data already lies in the store, so the renderers' matrices begin behind
        // it. The space for all of them is reserved at once, which keeps the span valid while it
        // is filled.
        var first = _instances.Data.Length;
        var matrices = MemoryMarshal.Cast<float4, float4x4>(_instances.Grow(seen.Length * 4));
        if (_distances.Length < seen.Length)
            _distances = new float[Math.Max(seen.Length, _distances.Length * 2)];
        var next = 0;
        // Second pass: gives each group its start. Counts of 2 and 3 lead to distances from 0 and
        // 2, and to matrices from first and first + 8. The count goes back to 0 to serve as a
        // write position.
        foreach (ref var group in groups)
        {
            if (group.IsRequest)
                continue;
            group.FirstMatrix = first + next * 4;
            group.FirstDistance = next;
            next += group.Count;
            group.Count = 0;
        }
        foreach (ref readonly var one in seen)
        {
            ref var group = ref groups[one.Group];
            // Third pass: each entry takes the next free place of its group, after which Count is
            // back at its full value.
            var place = group.FirstDistance + group.Count++;
            matrices[place] = one.Matrix;
            _distances[place] = one.Distance;
        }
    }

    /// <summary>
    /// Being a struct in a list, it must be changed through a reference into the list's span, as a
    /// change to a copy would be lost. FirstMatrix counts float4 values, FirstDistance counts
    /// instances.
    /// </summary>
    private struct Group(DrawKey key)
    {
        public readonly DrawKey Key = key;
        public int Count, FirstMatrix, FirstDistance, FirstArray, Arrays;
        public float Nearest;
        public bool IsRequest;
    }

    /// <summary>
    /// Compares meshes and materials by identity, so two materials with equal contents still make
    /// two groups.
    /// </summary>
    private sealed class DrawKeyComparer : IEqualityComparer<DrawKey>
    {
        public static readonly DrawKeyComparer Instance = new();

        public bool Equals(DrawKey a, DrawKey b) =>
            ReferenceEquals(a.Mesh, b.Mesh) && ReferenceEquals(a.Material, b.Material) && a.SubMesh == b.SubMesh && a.Layer == b.Layer
            && a.Casting == b.Casting && a.ReceivesShadows == b.ReceivesShadows && a.Sorting == b.Sorting;

        /// <summary>
        /// Leaves out casting, received shadows and sorting. Keys that differ only in these share a
        /// hash and are told apart by Equals.
        /// </summary>
        public int GetHashCode(DrawKey key) =>
            RuntimeHelpers.GetHashCode(key.Mesh) * 397 ^ RuntimeHelpers.GetHashCode(key.Material) ^ key.SubMesh << 8 ^ key.Layer;
    }
}
