using System.Numerics;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Tests.Objects;

public sealed class TransformTests : Stage
{
    /// <summary>The same tree, computed anew for every question with the runtime's matrices, which stand behind row vectors.</summary>
    private sealed class Model
    {
        public Model? Parent;
        public float3 Position;
        public Quaternion Rotation = Quaternion.Identity;
        public float3 Scale = float3.One;

        public Matrix4x4 World =>
            Matrix4x4.CreateScale(Scale) * Matrix4x4.CreateFromQuaternion(Rotation) * Matrix4x4.CreateTranslation(Position)
            * (Parent?.World ?? Matrix4x4.Identity);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void A_tree_that_changes_at_random_stands_where_plain_matrices_say(int seed)
    {
        var random = new Random(seed);
        float3 Vector(float from, float to) => new(Number(from, to), Number(from, to), Number(from, to));
        float Number(float from, float to) => from + random.NextSingle() * (to - from);
        Quaternion Turn() => Quaternion.Normalize(new(Number(-1, 1), Number(-1, 1), Number(-1, 1), Number(-1, 1)));

        var nodes = new List<(Transform Real, Model Model)>();
        for (var i = 0; i < 40; i++)
            nodes.Add((new GameObject($"{i}").Transform, new Model()));
        var seen = new Dictionary<Transform, (uint Version, float4x4 Matrix)>();

        for (var step = 0; step < 4000; step++)
        {
            var (real, model) = nodes[random.Next(nodes.Count)];
            var (other, otherModel) = nodes[random.Next(nodes.Count)];
            var position = real.Position;
            var rotation = real.Rotation;
            var keeps = false;
            switch (random.Next(7))
            {
                case 0:
                    real.LocalPosition = model.Position = Vector(-5, 5);
                    break;
                case 1:
                    real.LocalRotation = model.Rotation = Turn();
                    break;
                case 2:
                    real.LocalScale = model.Scale = Vector(0.8f, 1.25f);
                    break;
                case 3:
                    real.Position = position = Vector(-5, 5);
                    keeps = true;
                    break;
                case 4:
                    real.Rotation = rotation = Turn();
                    keeps = true;
                    break;
                default:
                    // Trees stay shallow, or the rounding of two ways to compute would drift apart.
                    if (Depth(otherModel) > 5 || IsBelow(otherModel, model))
                        continue;
                    keeps = random.Next(2) == 0;
                    real.SetParent(other, keeps);
                    model.Parent = otherModel;
                    break;
            }
            if (keeps)
            {
                AssertNear(position, real.Position);
                Assert.True(MathF.Abs(Quaternion.Dot(rotation, real.Rotation)) > 0.999f);
                // A turned place below stretched parents keeps its size only roughly; it must not creep towards 0 here.
                real.LocalScale = model.Scale;
                (model.Position, model.Rotation) = (real.LocalPosition, real.LocalRotation);
            }

            var (asked, answer) = nodes[random.Next(nodes.Count)];
            if (seen.TryGetValue(asked, out var before) && before.Version == asked.Version)
                Assert.Equal(before.Matrix, asked.LocalToWorld);
            seen[asked] = (asked.Version, asked.LocalToWorld);
            var point = Vector(-2, 2);
            AssertNear(Vector3.Transform(point, answer.World), asked.ToWorld(point));
            AssertNear(point, asked.ToLocal(asked.ToWorld(point)));
            AssertNear(point, asked.WorldToLocal.Point(asked.ToWorld(point)));
        }
    }

    [Fact]
    public void A_tree_has_an_order_and_paths_and_no_circles()
    {
        var root = new GameObject("root");
        var watcher = root.AddComponent<Actor>();
        var (a, b, c) = (new GameObject("a", root), new GameObject("b", root), new GameObject("c", root));
        var deep = new GameObject("deep", b);
        Assert.Equal("root.created root.enabled root.children root.children root.children", Read());

        c.Transform.SiblingIndex = 0;
        a.Transform.SetAsLastSibling();
        Assert.Equal("cba", string.Concat(Enumerable.Range(0, 3).Select(i => root.Transform.GetChild(i).Name)));
        Lifetime.Destroy(b);
        Assert.Equal(2, root.Transform.ChildCount);
        Assert.Equal(1, a.Transform.SiblingIndex);
        Assert.Equal("root.children root.children root.children", Read());

        deep = new GameObject("deep", a);
        Assert.Same(deep.Transform, root.Transform.Find("a/deep"));
        Assert.Null(root.Transform.Find("b"));
        Assert.Throws<ArgumentException>(() => root.Transform.SetParent(deep.Transform));
        Assert.Throws<InvalidOperationException>(() => deep.Transform.SetParent(b.Transform));
        Assert.Same(watcher, deep.GetComponentInParent<Actor>());
    }

    [Fact]
    public void Children_keep_their_order_wherever_others_come_leave_and_move()
    {
        var random = new Random(5);
        var root = new GameObject("root").Transform;
        var other = new GameObject("other").Transform;
        var expected = new List<Transform>();
        for (var step = 0; step < 3000; step++)
        {
            var place = random.Next(expected.Count + 1);
            // First more and more of them, then fewer.
            if (place == expected.Count || random.Next(3000) > step)
            {
                expected.Add(new GameObject($"{step}", root.GameObject).Transform);
                continue;
            }
            var child = expected[place];
            expected.RemoveAt(place);
            if (random.Next(4) == 0)
                expected.Insert(child.SiblingIndex = random.Next(expected.Count + 1), child);
            else
                child.SetParent(other);
            Assert.Equal(expected, Enumerable.Range(0, root.ChildCount).Select(root.GetChild));
            Assert.All(expected, (one, index) => Assert.Equal(index, one.SiblingIndex));
        }
    }

    /// <summary>The parent is 200 × 100, and its pivot is its lower left corner, at (1000, 500).</summary>
    [Theory]
    // anchors, pivot, position, size delta → the world's left, bottom, width, height
    [InlineData(0.5f, 0.5f, 0.5f, 0.5f, 0.5f, 0.5f, 0, 0, 20, 10, 1090, 545, 20, 10)]
    [InlineData(0, 0, 1, 1, 0.5f, 0.5f, 0, 0, 0, 0, 1000, 500, 200, 100)]
    [InlineData(0, 0, 1, 1, 0, 1, 5, -5, -10, -20, 1005, 515, 190, 80)]
    [InlineData(0, 1, 0, 1, 0, 1, 8, -3, 30, 40, 1008, 557, 30, 40)]
    [InlineData(0.25f, 0, 0.75f, 1, 1, 0, 0, 0, 0, -50, 1050, 500, 100, 50)]
    public void An_area_lies_where_its_anchors_pivot_and_sizes_put_it(
        float minX, float minY, float maxX, float maxY, float pivotX, float pivotY, float x, float y, float width, float height,
        float left, float bottom, float worldWidth, float worldHeight)
    {
        var parent = MakeArea("parent", null, new(1000, 500), new(200, 100));
        parent.Pivot = float2.Zero;
        var area = MakeArea("area", parent, new(x, y), new(width, height));
        area.AnchorMin = new(minX, minY);
        area.AnchorMax = new(maxX, maxY);
        area.Pivot = new(pivotX, pivotY);

        AssertArea(area, left, bottom, worldWidth, worldHeight);
        var (min, max) = (area.OffsetMin, area.OffsetMax);
        area.OffsetMin = new(3, 4);
        area.OffsetMax = new(-3, -4);
        Assert.Equal(new float2(3, 4), area.OffsetMin);
        Assert.Equal(new float2(-3, -4), area.OffsetMax);
        area.OffsetMin = min;
        area.OffsetMax = max;
        AssertArea(area, left, bottom, worldWidth, worldHeight);
        area.SetSize(0, 33);
        Assert.Equal(new float2(33, worldHeight), area.Rect.Size);
    }

    [Fact]
    public void An_area_follows_its_parents_size_and_keeps_its_place_when_it_moves_to_another_parent()
    {
        var (left, right) = (MakeArea("left", null, new(0, 0), new(100, 100)), MakeArea("right", null, new(300, 0), new(50, 50)));
        right.LocalScale = new(2, 2, 0);
        var area = MakeArea("area", left, new(0, 0), new(10, 10));
        area.AnchorMin = new(1, 1);
        area.AnchorMax = new(1, 1);
        AssertArea(area, 45, 45, 10, 10);
        left.SizeDelta = new(200, 200);
        AssertArea(area, 95, 95, 10, 10);

        // A parent without depth: what is measured across it still holds, and the child doesn't stay flat.
        area.SetParent(right);
        AssertArea(area, 95, 95, 10, 10);
        Assert.Equal(new float3(0, 5, 0), area.ToLocal(new(100, 105, 0)));
        area.SetParent(null);
        AssertArea(area, 95, 95, 10, 10);
        Assert.Equal(float3.One, area.LocalScale);
    }

    [Fact]
    public void An_object_that_gets_an_area_keeps_its_children_and_carries_them_on()
    {
        var root = new GameObject("root");
        var parent = new GameObject("parent", root);
        var child = new GameObject("child", parent).Transform;
        new GameObject("sibling", root);
        child.LocalPosition = new(1, 2, 3);
        Assert.Equal(new float3(1, 2, 3), child.Position);

        var area = parent.AddComponent<RectTransform>();
        Assert.Equal(area, parent.Transform);
        Assert.Equal(area, child.Parent);
        Assert.Equal(0, area.SiblingIndex);
        area.AnchoredPosition = new(10, 0);
        Assert.Equal(new float3(11, 2, 3), child.Position);
        Assert.Throws<InvalidOperationException>(parent.AddComponent<RectTransform>);
    }

    private static RectTransform MakeArea(string name, Transform? parent, float2 position, float2 size)
    {
        var area = new GameObject(name, parent?.GameObject).AddComponent<RectTransform>();
        area.AnchoredPosition = position;
        area.SizeDelta = size;
        return area;
    }

    private static void AssertArea(RectTransform area, float left, float bottom, float width, float height)
    {
        Span<float3> corners = stackalloc float3[4];
        area.GetWorldCorners(corners);
        AssertNear(new(left, bottom, 0), corners[0]);
        AssertNear(new(left, bottom + height, 0), corners[1]);
        AssertNear(new(left + width, bottom + height, 0), corners[2]);
        AssertNear(new(left + width, bottom, 0), corners[3]);
    }

    private static void AssertNear(float3 expected, float3 actual)
    {
        if (!(Vector3.Distance(expected, actual) <= 0.001f * (1 + expected.Length())))
            Assert.Equal(expected, actual);
    }

    private static int Depth(Model model) => model.Parent == null ? 0 : 1 + Depth(model.Parent);

    private static bool IsBelow(Model model, Model above) => model == above || model.Parent != null && IsBelow(model.Parent, above);
}
