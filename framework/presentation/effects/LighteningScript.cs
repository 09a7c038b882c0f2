using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;

namespace Framework.Presentation;

/// <summary>
/// Draws a flash of lightning from its own object to another: a line of jittered points with a texture of several frames.
/// </summary>
public class LighteningScript : Behaviour
{
    private const string Layer = "New Layer 2";
    private const short Order = 500;

    public GameObject? target;

    /// <summary>The material of the line. Its main texture holds the frames in columns and rows.</summary>
    public Material? mat;
    public int columns = 2, rows = 8;
    public float framesPerSecond = 10;

    /// <summary>Whether the frames follow each other at random.</summary>
    public bool randomize;

    /// <summary>The number of points of the line, with its ends.</summary>
    public int points = 5;

    /// <summary>The greatest distance of a point from the straight line, or its share of the line's length for each point.</summary>
    public float pointsDisplacement = 0.1f;
    public bool distanceBasedDisplacement = true;

    /// <summary>Whether points are also moved along z.</summary>
    public bool zDisplacement;

    /// <summary>The width of the line.</summary>
    public float lineScale = 1;

    private LineRenderer? rend;
    private int index;
    private float _timer;

    protected override void OnEnabled()
    {
        // The first frame is drawn at once.
        _timer = 1 / framesPerSecond;
        rend ??= GameObject.GetComponent<LineRenderer>() ?? GameObject.AddComponent<LineRenderer>();
        rend.Enabled = true;
        rend.SharedMaterial = mat;
        rend.SortingLayer = Layer;
        rend.SortingOrder = Order;
    }

    protected override void OnDisabled() => rend!.Enabled = false;

    protected override void OnLateFrame()
    {
        _timer += GameTime.Delta;
        if (Lifetime.IsMissing(target) || Lifetime.IsMissing(mat))
            return;
        for (var step = 1 / framesPerSecond; _timer >= step; _timer -= step)
            Flash(target.Transform.Position, mat);
    }

    private void Flash(float3 end, Material material)
    {
        var frames = columns * rows;
        index = (index + 1) % frames;
        var frame = randomize ? Random.Shared.Next(frames) : index;
        material.MainTextureTransform = new(1f / columns, 1f / rows, (float)(frame % columns) / columns, (float)(frame / columns) / rows);

        var start = Transform.Position;
        var reach = distanceBasedDisplacement ? float3.Distance(start, end) * pointsDisplacement / points : pointsDisplacement;
        rend!.PointCount = points;
        rend.StartWidth = lineScale;
        rend.EndWidth = lineScale;
        rend[0] = start;
        rend[points - 1] = end;
        for (var i = 1; i < points - 1; i++)
        {
            var jitter = new float3(Draw(reach), Draw(reach), zDisplacement ? Draw(reach) : 0);
            rend[i] = float3.Lerp(start, end, (float)i / (points - 1)) + jitter;
        }
    }

    private static float Draw(float reach) => reach * (2 * Random.Shared.NextSingle() - 1);
}
