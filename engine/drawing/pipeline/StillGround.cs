using Engine.Maths;

namespace Engine.Drawing;

/// <summary>
/// Keeps a picture of the ground while the camera stands still. Then only those cells of its meshes are drawn on which a shadow has moved:
/// without a graphics card the whole ground takes half of a frame's time.
/// </summary>
internal sealed class StillGround
{
    /// <summary>The frames for which a view has to stand still, and those for which a picture is kept at least.</summary>
    private const int Settling = 2, Lasting = 60;

    /// <summary>The part of the cells from which on drawing them all takes no longer.</summary>
    private const float Most = 0.6f;

    /// <summary>
    /// How many times as many cells may be drawn as right after the picture was made. Then what moved has left its old place, and a new
    /// picture, which takes longer than other frames, pays off.
    /// </summary>
    private const float Outdated = 1.5f;

    private readonly CommandList _commands = new("Ground");
    private readonly MovingShadows _shadows = new();
    private RenderTexture? _picture;
    private Sight _sight;
    private int _age, _seen, _drawn, _drawnAtFirst;

    /// <summary>All that the look of the ground depends on, but for moving shadows.</summary>
    private readonly record struct Sight(
        float4x4 View, float4x4 Projection, TargetDescription Picture, float4 Background, Daylight? Light, bool HasShadows, uint Keywords,
        int Ground);

    /// <summary>Puts the ground into the frame's picture, but for the cells that <see cref="Shows"/> finds outdated.</summary>
    /// <returns>False where all of it has to be drawn.</returns>
    public bool Show(CameraFrame frame, CommandRunner runner, in DrawSettings settings)
    {
        var picture = frame.ColourTarget;
        var camera = frame.Camera;
        var sight = new Sight(camera.View, camera.Projection, picture.Description, camera.ClearColour, camera.Light ?? SceneLight.Last,
            frame.MovingShadows != null, ShaderGlobals.KeywordVersion, frame.Seen.DescribeGround());
        if (sight != _sight || frame.HasNewShadows)
        {
            Forget();
            _sight = sight;
        }
        if (_age == 2)
            _drawnAtFirst = _drawn;
        // Where too much moves, all is drawn for a while.
        if (_age > 0 && _drawn > _seen * Most)
            _age = -Lasting;
        else if (_age > Lasting && _drawn > _drawnAtFirst * Outdated)
            _age = 0;
        _seen = 0;
        _drawn = 0;
        if (++_age <= 0)
            return false;
        if (_age == 1)
        {
            _commands.Clear();
            _commands.DrawRenderers(frame.Seen, settings with { GroundOnly = true });
            runner.SetTarget(picture, default);
            runner.Run(_commands);
            _picture ??= RenderTexture.TakeTemporary(picture.Description);
            runner.Copy(picture, _picture);
            _shadows.Keep(frame);
        }
        else
        {
            runner.Copy(_picture!, picture);
            _shadows.Compare(frame);
        }
        return true;
    }

    /// <summary>Whether the picture shows a cell as it is now.</summary>
    public bool Shows(in MeshCell cell, in float4x4 toWorld)
    {
        _seen++;
        if (!_shadows.Touch(cell, toWorld))
            return true;
        _drawn++;
        return false;
    }

    public void Forget()
    {
        _age = -Settling;
        if (_picture != null)
            RenderTexture.ReturnTemporary(_picture);
        _picture = null;
    }
}
