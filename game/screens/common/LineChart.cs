using Engine.Canvas;
using Engine.Drawing;

namespace Game.Screens;

/// <summary>Draws a smooth dashed line through values, in the place of an image's own picture.</summary>
public class LineChart : UiBehaviour
{
    /// <summary>Where the line is drawn. Without one it is the image on the same object.</summary>
    public Image? image;

    public List<float> valueList = [];

    /// <summary>Units from one value to the next.</summary>
    public float valueInternal = 1;

    /// <summary>Units that a value of 1 is high.</summary>
    public float amplitude = 1;

    /// <summary>The parts of the line between two values, of which every other one is drawn.</summary>
    public int density = 10;

    /// <summary>Half the thickness of the line.</summary>
    public float lineWidth = 1;

    public float4 lineColor = Colour.White;

    /// <summary>The line in short steps.</summary>
    [NonSerialized]
    private readonly List<float3> resList = [];

    /// <summary>Shows these values from now on, with all that changes in the list.</summary>
    public void SetData(List<float> values) => valueList = values;

    /// <summary>Puts the line in the place of the image's picture.</summary>
    public void ModifyMesh(CanvasMesh mesh)
    {
        mesh.Clear(Graphic.WhiteTexture);
        FindLine();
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

    /// <summary>The line leaves each value level, and arrives so at the next.</summary>
    private void FindLine()
    {
        resList.Clear();
        for (var i = 0; i + 1 < valueList.Count; i++)
        {
            var (start, end) = (PointOf(i), PointOf(i + 1));
            var middle = (start.X + end.X) / 2;
            for (var step = 0; step < density; step++)
                resList.Add(BezierMath.Bezier_3(start, start with { X = middle }, end with { X = middle }, end, (float)step / density));
        }
        if (valueList.Count > 0)
            resList.Add(PointOf(valueList.Count - 1));
    }

    private float3 PointOf(int index) => new(index * valueInternal, valueList[index] * amplitude, 0);

    private void DrawPart(CanvasMesh mesh, float3 from, float3 to)
    {
        var way = new float2(to.X - from.X, to.Y - from.Y);
        var across = way == default ? new(0, lineWidth) : new float2(-way.Y, way.X) * (lineWidth / way.Length());
        var (start, end) = (new float2(from.X, from.Y), new float2(to.X, to.Y));
        var first = mesh.VertexCount;
        foreach (var corner in (ReadOnlySpan<float2>)[start + across, start - across, end + across, end - across])
            mesh.AddVertex(corner, lineColor, default);
        mesh.AddTriangle(first, first + 1, first + 2);
        mesh.AddTriangle(first + 1, first + 2, first + 3);
    }
}
