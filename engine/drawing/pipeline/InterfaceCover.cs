using Engine.Machine;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>Finds out when the interface hides the world, which then needn't be drawn.</summary>
internal sealed class InterfaceCover
{
    /// <summary>
    /// A new scene gets ready behind what covers it for so many seconds. After them the world isn't drawn while nobody can see it.
    /// </summary>
    private const float GettingReady = 1;

    /// <summary>The last scene in the latest frame.</summary>
    private Scene? _drawnScene;

    /// <summary>Whether the interface hides all that lies behind it.</summary>
    public bool IsWhole { get; private set; }

    /// <summary>Whether the player has seen a world yet.</summary>
    public bool WasWorldSeen { get; private set; }

    /// <summary>Whether this frame goes without the world.</summary>
    public bool HidesWorld { get; private set; }

    public void BeginFrame(List<Camera> cameras, List<RendererFeature> features)
    {
        IsWhole = Covers(cameras);
        // Nothing may hold up the first world that a player sees, so that one frame of it has to do.
        var isReady = WasWorldSeen ? GameTime.SinceSceneLoad > GettingReady : Scenes.Loaded[^1] == _drawnScene;
        HidesWorld = IsWhole && isReady
            && !(WasWorldSeen && ShaderWarmer.IsExpecting) && !features.Exists(feature => feature.IsPictureWanted);
    }

    public void NoteWorld() => WasWorldSeen |= !IsWhole;

    public void EndFrame() => _drawnScene = Scenes.Loaded[^1];

    private static bool Covers(List<Camera> cameras)
    {
        foreach (var camera in cameras)
        {
            if (camera.Role != CameraRole.Interface)
                continue;
            foreach (var draw in SortedDraws.Sort())
            {
                if ((camera.LayerMask >> draw.Layer & 1) != 0 && draw.CoversPicture)
                    return true;
            }
        }
        return false;
    }
}
