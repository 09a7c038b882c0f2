using Engine.Canvas;
using Engine.Drawing;

namespace Game.Screens;

/// <summary>Draws a smooth dashed line through values, instead of the picture of an image.</summary>
public class LineChart : UiBehaviour
{
    /// <summary>The image that shows the line; by default the one on the same object.</summary>
    public Image? image;

    public List<float> valueList = [];

    /// <summary>The horizontal distance between two values.</summary>
    public float valueInternal = 1;

    /// <summary>The height of a value of 1.</summary>
    public float amplitude = 1;

    /// <summary>The number of parts between two values. Every other part is drawn.</summary>
    public int density = 10;

    /// <summary>Half the width of the line.</summary>
    public float lineWidth = 1;

    public float4 lineColor = Colour.White;

    /// <summary>Whether the area between the line and the height 0 is filled.</summary>
    public bool fillAreaColor;

    /// <summary>The colours of the area at the height of the highest value, and at 0.</summary>
    public float4 fillColor0 = Colour.White, fillColor1 = Colour.White;

    /// <summary>The points of the line.</summary>
    [NonSerialized]
    private readonly List<float3> resList = [];

    /// <summary>Sets the list of values. Later changes in the list are also shown.</summary>
    public void SetData(List<float> values) => valueList = values;

    /// <summary>Replaces the mesh of the image by the line.</summary>
    public void ModifyMesh(CanvasMesh mesh)
    {
        mesh.Clear(Graphic.WhiteTexture);
        FindLine();
        if (fillAreaColor)
            FillArea(mesh);
        for (var i = 0; i + 1 < resList.Count; i += 2)
            DrawPart(mesh, resList[i], resList[i + 1]);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        image ??= GetComponent<Image>();
        if (image != null)
            image.MeshModifier += ModifyMesh;
    }

    protected override void OnDisabled()
    {
        if (image != null)
            image.MeshModifier -= ModifyMesh;
        base.OnDisabled();
    }

    protected override void OnFrame() => image?.SetVerticesDirty();

    /// <summary>Calculates the points of the line, which is horizontal at each value.</summary>
    private void FindLine()
    {
        resList.Clear();
        for (var i = 0; i + 1 < valueList.Count; i++)
        {
            var start = PointOf(i);
            var end = PointOf(i + 1);
            var middle = (start.X + end.X) / 2;
            for (var step = 0; step < density; step++)
                resList.Add(BezierMath.Bezier_3(start, start with { X = middle }, end with { X = middle }, end, (float)step / density));
        }
        if (valueList.Count > 0)
            resList.Add(PointOf(valueList.Count - 1));
    }

    private float3 PointOf(int index) => new(index * valueInternal, valueList[index] * amplitude, 0);

    private void FillArea(CanvasMesh mesh)
    {
        var top = valueList.Count == 0 ? 0 : MathF.Max(0, valueList.Max() * amplitude);
        var first = mesh.VertexCount;
        for (var i = 0; i < resList.Count; i++)
        {
            var (x, y) = (resList[i].X, resList[i].Y);
            mesh.AddVertex(new(x, 0), fillColor1, default);
            mesh.AddVertex(new(x, y), float4.Lerp(fillColor1, fillColor0, top > 0 ? Math.Clamp(y / top, 0, 1) : 0), default);
            if (i == 0)
                continue;
            var corner = first + 2 * i;
            mesh.AddTriangle(corner - 2, corner - 1, corner);
            mesh.AddTriangle(corner - 1, corner, corner + 1);
        }
    }

    private void DrawPart(CanvasMesh mesh, float3 from, float3 to)
    {
        var way = new float2(to.X - from.X, to.Y - from.Y);
        var across = way == default ? new(0, lineWidth) : new float2(-way.Y, way.X) * (lineWidth / way.Length());
        var start = new float2(from.X, from.Y);
        var end = new float2(to.X, to.Y);
        var first = mesh.VertexCount;
        foreach (var corner in (ReadOnlySpan<float2>)[start + across, start - across, end + across, end - across])
            mesh.AddVertex(corner, lineColor, default);
        mesh.AddTriangle(first, first + 1, first + 2);
        mesh.AddTriangle(first + 1, first + 2, first + 3);
    }
}
