/*
 * Drives the root canvases through each frame, on events of FrameLoop that the static constructor
 * subscribes to. Canvases come and go through Add and Remove. The layout step fits cameras before
 * it runs the layout pass, and the render step collects the trees anew only when the version of
 * the transform tree has moved, then updates them all.
 */
using System.Runtime.CompilerServices;
using Engine.Input;
using Engine.Objects;
using Engine.Text;

namespace Engine.Canvas;

/// <summary>Keeps all canvases up to date, once in each frame.</summary>
internal static class CanvasLoop
{
    /// <summary>How often a frame is collected again because the glyph atlas was cleared or has grown.</summary>
    private const int MostAttempts = 4;

    private static readonly List<UiCanvas> Canvases = [];
    private static readonly List<CanvasTree> Trees = [];
    private static int _treeVersion = -1;

    static CanvasLoop()
    {
        // The queue has to take in this frame's touches before they are brought to the controls.
        RuntimeHelpers.RunClassConstructor(typeof(InputQueue).TypeHandle);
        FrameLoop.Began += UiEventSystem.Process;
        FrameLoop.Layout += LayOut;
        FrameLoop.CanvasesRender += Update;
    }

    public static void Add(UiCanvas canvas) => Canvases.Add(canvas);

    public static void Remove(UiCanvas canvas) => Canvases.Remove(canvas);

    private static void LayOut()
    {
        foreach (var canvas in Canvases)
        {
            if (canvas.Root == canvas)
                canvas.FitCamera();
        }
        NarrowPlace.Update();
        LayoutPass.Run();
    }

    private static void Update()
    {
        GlyphAtlas.Shared.BeginFrame();
        if (_treeVersion != RectTransform.TreeVersion)
        {
            // Stored before collecting, so that a change of the version during the walk leads to
            // another collecting in the next frame.
            _treeVersion = RectTransform.TreeVersion;
            Collect();
        }
        foreach (var tree in Trees)
            tree.Update();
        // The update above counts as the first attempt, so at most three more follow. MakeRoom
        // decides whether each is needed.
        for (var attempt = 1; attempt < MostAttempts && GlyphAtlas.Shared.MakeRoom(); attempt++)
        {
            foreach (var tree in Trees)
                tree.Update();
        }
    }

    private static void Collect()
    {
        // Backwards, because RemoveAt shifts the later trees, which have been checked already.
        for (var i = Trees.Count - 1; i >= 0; i--)
        {
            if (Trees[i].Canvas is { IsActiveAndEnabled: true } canvas && canvas.Root == canvas)
                continue;
            Trees[i].Dispose();
            Trees.RemoveAt(i);
        }
        foreach (var canvas in Canvases)
        {
            if (canvas.Root == canvas && !HasTree(canvas))
                Trees.Add(new(canvas));
        }
        foreach (var tree in Trees)
            tree.Collect();
    }

    private static bool HasTree(UiCanvas canvas)
    {
        foreach (var tree in Trees)
        {
            if (tree.Canvas == canvas)
                return true;
        }
        return false;
    }
}
