using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Drawing;
using Engine.Objects;
using Engine.Text;

namespace Engine.Canvas;

/// <summary>
/// The graphics of a canvas that has a place of its own in the sorted list, as one mesh. Neighbours with the same material, texture and
/// mask are drawn in one go. While nothing changes, a frame costs one look at each graphic.
/// </summary>
internal sealed class CanvasLayer : SortedDraw, IDisposable
{
    private static readonly int ClipRect = ShaderProperty.Id("_ClipRect");

    /// <summary>Edges that lie in the middle of a pixel always go the same way, whatever the last bits say.</summary>
    private const float HalfPixel = 0.5f + 1 / 64f;

    /// <summary>The part of its size by which a letter may be larger or smaller than it was drawn for. Nobody sees less.</summary>
    private const float ScaleTolerance = 0.002f;

    /// <summary>Lines thinner than this many pixels keep their thickness wherever they lie.</summary>
    private const float ThinLine = 4;

    /// <summary>An element that is turned so far that less than this part of its size is left is only seen from its edge.</summary>
    private const float EdgeOn = 0.01f;

    /// <summary>Text that is enlarged more than this is stretched, or its letters would fill the atlas.</summary>
    private const float LargestDrawnScale = 8;

    private readonly CanvasTree _tree;
    private List<Item> _items = [];

    /// <summary>The items of the last collecting: new ones take over what is known of the same graphics.</summary>
    private List<Item> _before = [];

    private readonly List<Batch> _batches = [];
    private readonly List<SubMesh> _subMeshes = [];
    private readonly PropertyBlock _block = new();
    private readonly Mesh _mesh = new() { Name = "Canvas" };
    private float3[] _positions = [];
    private float4[] _colours = [];
    private float2[] _uv = [];
    private int[] _indices = [];
    private int _vertexCount, _indexCount;
    private bool _isArranged;

    private struct Item
    {
        public Graphic Graphic;
        public int Mask, Group;
        public uint PlaceVersion;
        public float Alpha;

        /// <summary>The transform from the graphic's space to pixels, shifted so that the area's edges lie on whole pixels.</summary>
        public Matrix3x2 Place;

        /// <summary>The area that the graphic hides completely: left, bottom, right and top in pixels.</summary>
        public float4 Hidden;

        /// <summary>Whether the letters were drawn for another size than the graphic has now.</summary>
        public bool IsStretched;

        /// <summary>A number for the mesh's triangles and textures: if it stays, the vertices can be replaced in place.</summary>
        public int Shape;
        public int FirstVertex, FirstIndex;
    }

    private readonly record struct Batch(Material? Material, Texture? Texture, int Mask);

    public CanvasLayer(CanvasTree tree, UiCanvas canvas)
    {
        _tree = tree;
        Canvas = canvas;
        SortedDraws.Add(this);
    }

    public UiCanvas Canvas { get; }

    public static float Round(float pixels) => MathF.Floor(pixels + HalfPixel);

    public void Dispose()
    {
        SortedDraws.Remove(this);
        Lifetime.DestroyNow(_mesh);
    }

    public void BeginCollecting(int sequence)
    {
        Sequence = sequence;
        (_items, _before) = (_before, _items);
    }

    public void Collect(Graphic graphic, int mask, int group)
    {
        var place = graphic.IndexInLayer;
        var isKnown = place < _before.Count && _before[place].Graphic == graphic;
        var item = isKnown ? _before[place] : new() { Graphic = graphic };
        _isArranged &= isKnown && place == _items.Count && item.Mask == mask;
        item.Mask = mask;
        item.Group = group;
        graphic.IndexInLayer = _items.Count;
        _items.Add(item);
    }

    public void EndCollecting()
    {
        _isArranged &= _items.Count == _before.Count;
        _before.Clear();
    }

    /// <summary>Rebuilds whatever has changed in the mesh.</summary>
    public void Update(bool isResized)
    {
        (Order, Layer) = (Canvas.SortingOrder, Canvas.GameObject.Layer);
        var hasChanged = false;
        foreach (ref var item in CollectionsMarshal.AsSpan(_items))
        {
            var version = item.Graphic.Transform.Version;
            var alpha = _tree.AlphaOf(item.Group);
            if (!isResized && !item.Graphic.IsDirty && !item.IsStretched && version == item.PlaceVersion && alpha == item.Alpha)
                continue;
            var isMoving = isResized || version != item.PlaceVersion;
            item.PlaceVersion = version;
            item.Alpha = alpha;
            Refresh(ref item, isMoving);
            if (_isArranged)
                Write(item);
            hasChanged = true;
        }
        if (!_isArranged)
            Arrange();
        else if (!hasChanged)
            return;
        _mesh.Positions = _positions.AsSpan(0, _vertexCount);
        _mesh.Colours = _colours.AsSpan(0, _vertexCount);
        _mesh.Uv = _uv.AsSpan(0, _vertexCount);
        _mesh.SetIndices(_indices.AsSpan(0, _indexCount), CollectionsMarshal.AsSpan(_subMeshes));
    }

    public override bool CoversPicture
    {
        get
        {
            var (width, height) = (Canvas.PixelWidth, Canvas.PixelHeight);
            foreach (ref readonly var item in CollectionsMarshal.AsSpan(_items))
            {
                if (item.Hidden != default && IsWhole(item.Hidden) && IsWhole(_tree.AreaOf(item.Mask)))
                    return true;
            }
            return false;

            bool IsWhole(float4 area) => area.X <= 0 && area.Y <= 0 && area.Z >= width && area.W >= height;
        }
    }

    public override void Record(CommandList commands)
    {
        for (var i = 0; i < _batches.Count; i++)
        {
            var (material, texture, mask) = _batches[i];
            var area = _tree.AreaOf(mask);
            if (area.X >= area.Z || area.Y >= area.W)
                continue;
            _block.SetVectors(ClipRect, [area]);
            commands.DrawMesh(_mesh, _tree.PixelsToWorld, material ?? Graphic.DefaultMaterial, i, block: _block, picture: texture);
        }
    }

    /// <summary>The topmost graphic here that takes a touch at this point of the screen.</summary>
    /// <param name="point">In pixels of the screen.</param>
    /// <param name="passed">Gets the areas above the hit that let touches through.</param>
    public Graphic? FindHit(float2 point, List<GameObject>? passed)
    {
        if (Canvas.GetComponent<CanvasRaycaster>() is not { IsActiveAndEnabled: true })
            return null;
        for (var i = _items.Count - 1; i >= 0; i--)
        {
            var (graphic, area) = (_items[i].Graphic, _tree.AreaOf(_items[i].Mask));
            if (!graphic.IsRaycastTarget || point.X < area.X || point.Y < area.Y || point.X >= area.Z || point.Y >= area.W)
                continue;
            if (Matrix3x2.Invert(_tree.ToPixels(graphic.RectTransform), out var toLocal)
                && graphic.RectTransform.Rect.Contains(Vector2.Transform(point, toLocal))
                && _tree.TakesTouches(_items[i].Group) && graphic.IsHit(point))
            {
                if (graphic is not TouchArea { LetsThrough: true })
                    return graphic;
                passed?.Add(graphic.GameObject);
            }
        }
        return null;
    }

    private void Refresh(ref Item item, bool isMoving)
    {
        var graphic = item.Graphic;
        var rect = graphic.RectTransform.Rect;
        var place = _tree.ToPixels(graphic.RectTransform);
        var scale = MathF.Max(new float2(place.M11, place.M12).Length(), new float2(place.M21, place.M22).Length());

        // Letters are drawn for their size on the screen. What is growing or turning, alone or with the window, is stretched instead, and
        // drawn anew once it rests and there is time for it.
        var largestScale = LargestDrawnScale * _tree.PixelsPerUnit;
        var drawnScale = graphic.PixelsPerUnit == 0 ? Math.Clamp(scale, _tree.PixelsPerUnit, largestScale) : graphic.PixelsPerUnit;
        item.IsStretched = MathF.Abs(drawnScale - scale) > ScaleTolerance * scale;
        if (item.IsStretched && !isMoving && scale > 0 && (graphic.IsDirty || GlyphAtlas.Shared.HasTime))
        {
            drawnScale = MathF.Min(scale, largestScale);
            item.IsStretched = drawnScale < scale;
        }

        var lean = MathF.Abs(place.M12) + MathF.Abs(place.M21);
        var isUpright = MathF.Min(place.M11, place.M22) > EdgeOn * scale && lean < ScaleTolerance * scale;
        if (!item.IsStretched && isUpright)
            rect = Snap(rect, ref place);
        item.Place = place;
        item.Hidden = isUpright && item.Alpha >= 1 && graphic.IsOpaque ? AreaOf(rect, place) : default;
        if (graphic.IsDirty || drawnScale != graphic.PixelsPerUnit || rect != graphic.PixelAdjustedRect)
            graphic.FillMesh(rect, drawnScale);

        var shape = item.Alpha * graphic.Colour.W > 0 ? ShapeOf(graphic) : 0;
        _isArranged &= shape == item.Shape;
        item.Shape = shape;
    }

    private static float4 AreaOf(Rect rect, in Matrix3x2 place)
    {
        var (min, max) = (Vector2.Transform(rect.Min, place), Vector2.Transform(rect.Max, place));
        return new(Round(min.X), Round(min.Y), Round(max.X), Round(max.Y));
    }

    /// <summary>Moves the lower left corner to whole pixels, and widens the area until the upper right one lies on them too.</summary>
    private static Rect Snap(Rect rect, ref Matrix3x2 place)
    {
        var left = place.M11 * rect.X + place.M31;
        var bottom = place.M22 * rect.Y + place.M32;
        var (x, y) = (Round(left), Round(bottom));
        var width = Snap(left, place.M11 * rect.Width);
        var height = Snap(bottom, place.M22 * rect.Height);
        place.M31 += x - left;
        place.M32 += y - bottom;
        return rect with { Width = width / place.M11, Height = height / place.M22 };
    }

    /// <summary>
    /// Rounds an edge and a length to pixels. Areas that touch still touch, and lines of one thickness look alike everywhere.
    /// </summary>
    private static float Snap(float start, float length) =>
        length is > 0 and < ThinLine ? MathF.Max(1, Round(length)) : Round(start + length) - Round(start);

    private static int ShapeOf(Graphic graphic)
    {
        var shape = new HashCode();
        shape.Add(graphic.OwnMaterial?.InstanceId);
        shape.Add(graphic.Mesh.VertexCount);
        foreach (var part in graphic.Mesh.Parts)
        {
            shape.Add(part.Texture?.InstanceId);
            shape.Add(part.IndexCount);
        }
        return shape.ToHashCode() | 1;
    }

    /// <summary>Gives each graphic its place in the mesh, and finds the batches.</summary>
    private void Arrange()
    {
        _batches.Clear();
        _subMeshes.Clear();
        _vertexCount = 0;
        _indexCount = 0;
        foreach (ref var item in CollectionsMarshal.AsSpan(_items))
        {
            item.FirstVertex = _vertexCount;
            item.FirstIndex = _indexCount;
            if (item.Shape == 0)
                continue;
            foreach (var part in item.Graphic.Mesh.Parts)
            {
                if (part.IndexCount == 0)
                    continue;
                var batch = new Batch(item.Graphic.OwnMaterial, part.Texture, item.Mask);
                if (_batches.Count > 0 && _batches[^1] == batch)
                    _subMeshes[^1] = _subMeshes[^1] with { IndexCount = _subMeshes[^1].IndexCount + part.IndexCount };
                else
                {
                    _batches.Add(batch);
                    _subMeshes.Add(new(_indexCount, part.IndexCount));
                }
                _indexCount += part.IndexCount;
            }
            _vertexCount += item.Graphic.Mesh.VertexCount;
        }
        if (_positions.Length < _vertexCount)
        {
            var room = Math.Max(_vertexCount, _positions.Length * 2);
            _positions = new float3[room];
            _colours = new float4[room];
            _uv = new float2[room];
        }
        if (_indices.Length < _indexCount)
            _indices = new int[Math.Max(_indexCount, _indices.Length * 2)];
        foreach (ref var item in CollectionsMarshal.AsSpan(_items))
            Write(item);
        _isArranged = true;
    }

    private void Write(in Item item)
    {
        if (item.Shape == 0)
            return;
        var at = item.FirstVertex;
        foreach (ref var vertex in item.Graphic.Mesh.Vertices)
        {
            _positions[at] = new(Vector2.Transform(vertex.Position, item.Place), 0);
            _colours[at] = vertex.Colour with { W = vertex.Colour.W * item.Alpha };
            _uv[at++] = vertex.Uv;
        }
        at = item.FirstIndex;
        foreach (var index in item.Graphic.Mesh.Indices)
            _indices[at++] = index + item.FirstVertex;
    }
}
