using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Objects;

namespace Framework.Ui;

/// <summary>
/// Lets the camera on its object draw models for a screen: in the light of an evening in the city, and with their shadows on a ground that
/// isn't seen itself. The models stand below the object that holds the camera, whose height is that of the ground.
/// </summary>
public sealed class ModelCamera : Behaviour, ICameraDrawnHandler
{
    /// <summary>The light of the cards' pictures: the sun stands behind the viewer's left shoulder.</summary>
    public static Daylight Light { get; } = new()
    {
        Sun = new(-0.52f, 0.62f, -0.58f),
        SunColour = Colour.FromHex("#FFC48E") * 2.1f,
        SkyColour = Colour.FromHex("#8DB2DC") * 0.95f,
        GroundColour = Colour.FromHex("#5C5A6C") * 0.6f,
    };

    private static Material? _shadow;
    private static Material? _smooth;

    [NonSerialized]
    private readonly List<MeshRenderer> _parts = [];

    public bool HasShadow { get; set; } = true;

    private static Material Shadow => _shadow ??= new(Shader.Find("FlatShadow")!);

    private static Material Smooth
    {
        get
        {
            if (_smooth == null)
            {
                _smooth = new(Shader.Find("Enlarge")!);
                _smooth.SetFloat(ShaderProperty.Id("_KeepsOpacity"), 1);
            }
            return _smooth;
        }
    }

    /// <summary>Lets drivers finish what models in screens need.</summary>
    public static void WarmUp()
    {
        Palette.Shared.Material.WarmUp(ShaderUse.Single, inWorld: false);
        Shadow.WarmUp(ShaderUse.Single, inWorld: false);
    }

    public void OnCameraDrawn(CameraFrame frame)
    {
        var commands = CommandList.Take("Shadows of models");
        if (HasShadow)
            DrawShadows(commands);
        if (Pipeline.IsQuick)
            commands.Blit(frame.ColourTarget, frame.ColourTarget, Smooth, 1);
        frame.Submit(commands);
        commands.Return();
    }

    protected override void OnEnabled()
    {
        var camera = GameObject.GetComponent<Camera>() ?? throw new InvalidOperationException($"{GameObject} needs a camera.");
        camera.Light = Light;
        camera.ClearColour = default;
    }

    private void DrawShadows(CommandList commands)
    {
        var stage = Transform.Parent!;
        var sun = Light.Sun;
        var ground = stage.Position.Y;
        // Along the sun's rays down to the ground.
        var (x, z) = (-sun.X / sun.Y, -sun.Z / sun.Y);
        var flatten = new float4x4(new(1, 0, 0, 0), new(x, 0, z, 0), new(0, 0, 1, 0), new(-ground * x, ground, -ground * z, 1));
        _parts.Clear();
        stage.GameObject.GetComponentsInChildren(_parts);
        foreach (var part in _parts)
        {
            if (!part.IsActiveAndEnabled || part.Mesh is not { IsDestroyed: false } mesh)
                continue;
            for (var i = 0; i < mesh.SubMeshCount; i++)
                commands.DrawMesh(mesh, flatten * part.Transform.LocalToWorld, Shadow, i, 0);
        }
    }
}
