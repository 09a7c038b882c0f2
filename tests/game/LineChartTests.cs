/*
 * Gives a LineChart a few rising values and counts the vertices that ModifyMesh leaves in the
 * mesh.
 */
using Engine.Canvas;
using Engine.Objects;
using Game.Screens;

namespace Game.Tests;

public class LineChartTests
{
    /// <summary>Every other part of the line is drawn, with four corners.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 0)]
    [InlineData(2, 5)]
    [InlineData(3, 10)]
    public void A_line_leads_through_all_values(int values, int parts)
    {
        var thing = new GameObject("Chart");
        var chart = thing.AddComponent<LineChart>();
        chart.SetData([.. Enumerable.Range(0, values).Select(value => (float)value)]);
        var mesh = new CanvasMesh();
        mesh.SetTexture(null);
        // This quad must be gone afterwards: no values leave 0 vertices, while two give 5 parts
        // and so 20.
        mesh.AddQuad(new(0, 0, 1, 1), default, default, default);
        chart.ModifyMesh(mesh);
        Assert.Equal(parts * 4, mesh.VertexCount);
        Lifetime.DestroyNow(thing);
    }
}
