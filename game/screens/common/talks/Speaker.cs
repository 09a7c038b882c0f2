using Engine.Canvas;
using Engine.Content;
using Engine.Drawing;
using Engine.Motion;
using Framework.Assets;
using Framework.Ui;

namespace Game.Screens;

/// <summary>One side of a talk. Who listens is grey, as is his name, and who isn't known yet is only a shadow.</summary>
public sealed class Speaker
{
    private static readonly int GrayEffect = ShaderProperty.Id("_GrayEffect"), BaseColor = ShaderProperty.Id("_BaseColor");
    private static readonly float4 Black = new(0, 0, 0, 1), Grey = new(0.4f, 0.4f, 0.4f, 1);

    /// <summary>The plate of who listens. His name can still be read on it.</summary>
    private static readonly float4 GreyPlate = new(0.22f, 0.22f, 0.22f, 1);

    private readonly IUiRect _area;
    private readonly IUiImage _icon;
    private readonly Image _plate;
    private readonly TextureImage _picture;
    private readonly UiFXImage _player;
    private readonly Material _silent;

    private string _asset = "";
    private AppearanceAsset? _model;
    private string _trigger = "";
    private bool _isKnown;

    public Speaker(IUiRect area, IUiImage icon, IUiRect plate)
    {
        _area = area;
        _icon = icon;
        _plate = plate.Transform!.GetComponent<Image>()!;
        _picture = area.Transform!.GetComponent<TextureImage>()!;
        var players = new List<UiFXImage>();
        _picture.GameObject.GetComponentsInChildren(players, includeInactive: true);
        _player = players[0];
        _player.OnFXLoadComplete = model =>
        {
            _model = model;
            Prepare();
        };
        _silent = new(Graphic.DefaultMaterial);
        _silent.SetFloat(GrayEffect, 1);
    }

    /// <param name="model">Empty for nobody.</param>
    /// <param name="scale">The size of the model.</param>
    /// <param name="trigger">What the model does at this line.</param>
    /// <param name="isKnown">Whether the player has met him.</param>
    /// <param name="speaks">Whether the line is his.</param>
    public void Show(AssetReference? model, float scale, string trigger, bool isKnown, bool speaks)
    {
        _trigger = trigger;
        _isKnown = isKnown;
        _area.Active = !model.IsNull();
        _picture.Material = speaks ? null : _silent;
        _picture.Colour = speaks ? Colour.White : Grey;
        _plate.Colour = speaks ? Colour.White : GreyPlate;
        _icon.Color = isKnown ? _picture.Colour : Black;
        if (_asset == model.AssetGuid())
            Prepare();
        else
        {
            Leave();
            _asset = model.AssetGuid();
            _player.Play(_asset);
        }
        _player.SetScaleRate(scale);
    }

    public void Leave()
    {
        _player.Stop();
        _model = null;
        _asset = "";
    }

    private void Prepare()
    {
        if (_model == null)
            return;
        if (_trigger.Length > 0)
        {
            foreach (var animator in _model.Animators)
                animator.SetTrigger(Animator.Id(_trigger));
        }
        foreach (var material in _model.Meshes.SelectMany(mesh => mesh.Materials).Concat(_model.Skins.SelectMany(skin => skin.Materials)))
            material.SetColour(BaseColor, _isKnown ? Colour.White : Black);
    }
}
