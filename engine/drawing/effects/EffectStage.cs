using Engine.Content;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>An effect that was started, for those who move or stop it. The default is none.</summary>
public readonly record struct PlayingEffect(int Slot, int Round);

/// <summary>
/// Plays all effects of the world. However many there are, their light is one draw and each kind of body another. Nothing is kept of a
/// particle: its seed and its age say all, so that effects can run at any speed.
/// </summary>
public sealed class EffectStage : Behaviour
{
    private const int MostEffects = 512;

    /// <summary>Of effects that end by themselves, a new one takes the place of the oldest of its kind.</summary>
    private const int MostOfOne = 12, MostScorches = 8;

    private static readonly int BaseColour = ShaderProperty.Id("_BaseColor"), Emission = ShaderProperty.Id("_Emission");

    [NonSerialized] private readonly Playing[] _playing = new Playing[MostEffects];
    [NonSerialized] private readonly EffectPainter _painter = new();
    [NonSerialized] private readonly Mesh _light = new() { Name = "Effects" };
    [NonSerialized] private readonly PropertyBlock _colours = new();
    [NonSerialized] private (Mesh Mesh, Material Material)[] _bodies = [];
    [NonSerialized] private Material? _paint;
    [NonSerialized] private int _round;

    /// <summary>The stage that was enabled last.</summary>
    public static EffectStage? Instance { get; private set; }

    /// <summary>The pictures of <see cref="EffectShape"/>, four in a row: white, with the shape in the opacity.</summary>
    public Texture? Pictures;

    /// <summary>The models of solid particles, each with a single part.</summary>
    public GameObject? Puff, Chip;

    /// <summary>How fast time passes for all effects. 0 holds them.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>Starts an effect at a place, turned so that its z axis points where it is directed.</summary>
    public PlayingEffect Play(Effect effect, float3 place, Quaternion turn, float scale = 1, float4? tint = null)
    {
        var slot = FindSlot(effect);
        if (slot < 0)
            return default;
        _playing[slot] = new()
        {
            Effect = effect,
            Round = ++_round,
            Place = place,
            Turn = turn,
            Scale = scale,
            Tint = tint ?? Colour.White,
            Seed = (uint)_round,
            Stopped = float.MaxValue,
        };
        return new(slot, _round);
    }

    /// <summary>Starts an effect that reaches from one place to another and looks there.</summary>
    public PlayingEffect Play(Effect effect, float3 from, float3 target, float scale = 1, float4? tint = null)
    {
        var playing = Play(effect, from, LookAt(from, target), scale, tint);
        if (playing != default)
            _playing[playing.Slot].Target = target;
        return playing;
    }

    /// <summary>Keeps an effect with what it belongs to. One that is over stays so.</summary>
    public void Move(PlayingEffect playing, float3 place, Quaternion turn)
    {
        if (IsPlaying(playing))
        {
            _playing[playing.Slot].Place = place;
            _playing[playing.Slot].Turn = turn;
        }
    }

    public void Move(PlayingEffect playing, float3 from, float3 target)
    {
        Move(playing, from, LookAt(from, target));
        if (IsPlaying(playing))
            _playing[playing.Slot].Target = target;
    }

    /// <summary>Stops emitting particles. Those that fly already live to their end.</summary>
    public void Stop(PlayingEffect playing)
    {
        if (IsPlaying(playing))
            _playing[playing.Slot].Stopped = MathF.Min(_playing[playing.Slot].Age, _playing[playing.Slot].Stopped);
    }

    public bool IsPlaying(PlayingEffect playing) => playing != default && _playing[playing.Slot].Round == playing.Round;

    /// <summary>Ends all at once.</summary>
    public void Clear() => Array.Clear(_playing);

    protected override void OnEnabled()
    {
        Instance = this;
        FrameLoop.BeforeCanvasesRender += Show;
    }

    protected override void OnDisabled()
    {
        FrameLoop.BeforeCanvasesRender -= Show;
        Clear();
        if (Instance == this)
            Instance = null;
    }

    protected override void OnCreated()
    {
        _paint = new(Shader.Get("Effect")) { Name = "Effects", MainTexture = Pictures };
        _bodies = [(FindMesh(Puff), new(Shader.Get("Smoke"))), (FindMesh(Chip), new(Shader.Get("Lit")) { Name = "Chips" })];
        _paint.WarmUp(ShaderUse.Single);
        Array.ForEach(_bodies, body => body.Material.WarmUp(ShaderUse.Instanced));
    }

    protected internal override void OnDestroyed()
    {
        Lifetime.Destroy(_light);
        Lifetime.Destroy(_paint);
        Array.ForEach(_bodies, body => Lifetime.Destroy(body.Material));
    }

    private static Mesh FindMesh(GameObject? model)
    {
        var parts = new List<MeshRenderer>();
        model?.GetComponentsInChildren(parts, includeInactive: true);
        return parts.Find(part => part.Mesh is not null)?.Mesh
            ?? throw new ContentException("The stage for effects lacks one of its bodies.");
    }

    private static Quaternion LookAt(float3 from, float3 target)
    {
        var way = target - from;
        return way.LengthSquared() < 1e-6f ? Quaternion.Identity
            : Mathematics.LookRotation(Mathematics.Normalise(way), way.X == 0 && way.Z == 0 ? float3.UnitZ : float3.UnitY);
    }

    /// <summary>
    /// Finds a slot: a free one, or else that of the oldest effect of the same kind or of any that ends by itself. -1 if there is none.
    /// </summary>
    private int FindSlot(Effect effect)
    {
        var scorches = HasScorch(effect);
        var free = -1;
        var same = 0;
        var oldestSame = -1;
        var scorched = 0;
        var oldestScorched = -1;
        var oldest = -1;
        for (var i = 0; i < _playing.Length; i++)
        {
            ref readonly var other = ref _playing[i];
            if (other.Effect is null)
            {
                free = free < 0 ? i : free;
                continue;
            }
            if (other.Effect.Lasts)
                continue;
            oldest = IsOlder(i, oldest) ? i : oldest;
            if (other.Effect == effect)
            {
                same++;
                oldestSame = IsOlder(i, oldestSame) ? i : oldestSame;
            }
            if (scorches && HasScorch(other.Effect))
            {
                scorched++;
                oldestScorched = IsOlder(i, oldestScorched) ? i : oldestScorched;
            }
        }
        return same >= MostOfOne ? oldestSame : scorched >= MostScorches ? oldestScorched : free >= 0 ? free : oldest;

        bool IsOlder(int one, int than) => than < 0 || _playing[one].Round < _playing[than].Round;
    }

    private static bool HasScorch(Effect effect)
    {
        foreach (var layer in effect.Layers)
        {
            if (layer.Show == EffectShape.Scorch)
                return true;
        }
        return false;
    }

    /// <summary>Draws the moment, and goes on to the next.</summary>
    private void Show()
    {
        if (Camera.Main is not { } camera)
            return;
        _painter.Begin(camera.Transform.Forward, camera.IsOrthographic ? null : camera.Transform.Position);
        // What fills the buffers first stays: lines and marks, then what only adds to them.
        foreach (var isDust in (ReadOnlySpan<bool>)[false, true])
        {
            foreach (ref var playing in _playing.AsSpan())
            {
                if (playing.Effect is not null)
                    _painter.Paint(ref playing, isDust);
            }
        }
        Draw(camera);

        var passed = GameTime.Delta * Speed;
        foreach (ref var playing in _playing.AsSpan())
        {
            if (playing.Effect is null)
                continue;
            playing.Age += passed;
            if (playing.IsOver)
                playing = default;
        }
    }

    /// <summary>Only this camera draws them: they face it, and pictures of models show none.</summary>
    private void Draw(Camera camera)
    {
        if (_painter.Fill(_light))
        {
            DrawRequests.DrawInstanced(_light, 0, _paint!,
                [float4x4.Identity], shadowCasting: ShadowCasting.Off, receivesShadows: false, camera: camera);
        }
        for (var i = 0; i < _bodies.Length; i++)
        {
            var bodies = _painter.Bodies[i];
            _colours.SetVectors(BaseColour, bodies.Colours);
            _colours.SetVectors(Emission, bodies.Light);
            DrawRequests.DrawInstanced(_bodies[i].Mesh, 0, _bodies[i].Material,
                bodies.Places, _colours, ShadowCasting.Off, receivesShadows: false, camera: camera);
        }
    }

    /// <summary>An effect under way.</summary>
    internal struct Playing
    {
        public Effect? Effect;
        public int Round;
        public uint Seed;
        public float Age, Stopped, Scale;
        public float3 Place;
        public Quaternion Turn;
        public float3? Target;
        public float4 Tint;
        public EffectTrack Track;

        public readonly bool IsOver => Age - (Effect!.Lasts ? Stopped : 0) >= Effect.Seconds;
    }
}

/// <summary>Plays an effect where its object stands, as long as it is enabled.</summary>
public sealed class EffectPlayer : Behaviour
{
    [NonSerialized] private PlayingEffect _playing;

    public Effect? Effect;

    /// <summary>The object that the effect's lines reach to, if it has any.</summary>
    public GameObject? Target;

    protected override void OnEnabled()
    {
        if (Effect is null || EffectStage.Instance is not { } stage)
            return;
        _playing = stage.Play(Effect, Transform.Position, Transform.Rotation, Transform.LossyScale.X);
        Follow();
    }

    protected override void OnLateFrame() => Follow();

    protected override void OnDisabled() => EffectStage.Instance?.Stop(_playing);

    private void Follow()
    {
        if (Lifetime.IsMissing(Target))
            EffectStage.Instance?.Move(_playing, Transform.Position, Transform.Rotation);
        else
            EffectStage.Instance?.Move(_playing, Transform.Position, Target.Transform.Position);
    }
}
