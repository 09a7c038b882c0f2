using System.Runtime.InteropServices;
using Engine.Content;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

public struct Particle
{
    public float3 Position;
    public float3 Velocity;
    public float4 Colour;
    public float Size;
    /// <summary>Degrees about the line of sight, and degrees a second.</summary>
    public float Turn, TurnSpeed;
    /// <summary>Seconds.</summary>
    public float Age, Lifetime;
    /// <summary>Where in the system's list of trails its own is.</summary>
    internal int Trail;
}

/// <summary>Whether particles move along with their object, or stay in the world once they are born.</summary>
public enum ParticleSpace { Local, World }

/// <summary>The scale of particles: that of the object with all above it, only its own, or none but for the places of birth.</summary>
public enum ParticleScaling { Hierarchy, Local, Shape }

/// <summary>Where particles are born, and where they fly: all away from the middle, but those of a box along z.</summary>
public enum EmitterShape { Point, Cone, Sphere, Box }

/// <summary>Particles that are born all at once.</summary>
[Authored]
public sealed class ParticleBurst
{
    /// <summary>Seconds from the beginning of a round.</summary>
    public float Time;
    public int Count = 10;
}

/// <summary>
/// Many small things that are born, fly and fade: smoke, sparks, dust. A <see cref="ParticleRenderer"/> on the same object shows them.
/// Where two numbers are given, each particle gets one between them.
/// </summary>
public sealed class ParticleSystem : Behaviour
{
    private const int LongestTrail = 16;

    [NonSerialized] private readonly List<Particle> _particles = [];
    [NonSerialized] private readonly List<float3[]> _trails = [];
    [NonSerialized] private readonly Stack<int> _freeTrails = new();
    [NonSerialized] private XorShift _random = new(1);
    [NonSerialized] private float _time, _owed, _sinceTrail;

    /// <summary>Seconds of one round. A system that doesn't loop is born out after the first.</summary>
    public float Duration = 5;
    public bool Loops = true;
    public bool PlaysWhenEnabled = true;
    public int MaxParticles = 1000;

    /// <summary>The same number gives the same particles; 0 gives other ones each time.</summary>
    public uint Seed;

    /// <summary>Particles a second.</summary>
    public float Rate = 10;
    public ParticleBurst[] Bursts = [];

    public EmitterShape Shape = EmitterShape.Cone;
    public float Radius = 0.5f;
    /// <summary>Degrees between the middle of the cone, which is the object's z axis, and its side.</summary>
    public float Angle = 25;
    public float3 BoxSize = float3.One;

    public float2 Lifetime = new(2);
    public float2 Speed = new(2);
    public float2 Size = new(0.5f);
    public float2 Turn;
    public float2 TurnSpeed;
    public float4 Colour = Drawing.Colour.White;
    /// <summary>Units a second, each second, downwards.</summary>
    public float Gravity;
    /// <summary>The part of the speed that is lost in a second.</summary>
    public float Drag;

    /// <summary>Colours that multiply the particle's own over its life, which runs from 0 to 1.</summary>
    public Gradient? ColourOverLife;
    public AnimationCurve? SizeOverLife;

    public ParticleSpace Space;
    public ParticleScaling Scaling = ParticleScaling.Local;

    /// <summary>Seconds of their way that particles draw behind them; 0 for none.</summary>
    public float TrailTime;

    /// <summary>How fast time passes in here.</summary>
    public float SimulationSpeed { get; set; } = 1;

    public bool IsPlaying { get; private set; }

    public int ParticleCount => _particles.Count;

    internal ReadOnlySpan<Particle> Particles => CollectionsMarshal.AsSpan(_particles);

    public void Play()
    {
        IsPlaying = true;
        _time = 0;
        _owed = 0;
        Burst(-1, 0);
    }

    /// <summary>Stops emitting particles. Those that live go on.</summary>
    public void Stop() => IsPlaying = false;

    /// <summary>Removes all particles, perhaps those of the systems below as well.</summary>
    public void Clear(bool withChildren = true)
    {
        for (var i = _particles.Count - 1; i >= 0; i--)
            Remove(i);
        if (!withChildren)
            return;
        var below = new List<ParticleSystem>();
        GameObject.GetComponentsInChildren(below, includeInactive: true);
        foreach (var system in below)
            system.Clear(withChildren: false);
    }

    /// <summary>Copies as many as fit and returns how many.</summary>
    public int GetParticles(Span<Particle> into)
    {
        var count = Math.Min(into.Length, _particles.Count);
        Particles[..count].CopyTo(into);
        return count;
    }

    /// <summary>Writes back what <see cref="GetParticles"/> gave, changed.</summary>
    public void SetParticles(ReadOnlySpan<Particle> particles) => particles.CopyTo(CollectionsMarshal.AsSpan(_particles));

    /// <summary>The places that a particle has come through, the latest first.</summary>
    internal ReadOnlySpan<float3> TrailOf(in Particle particle) => _trails[particle.Trail];

    protected override void OnEnabled()
    {
        _random = new(Seed != 0 ? Seed : (uint)InstanceId);
        if (PlaysWhenEnabled)
            Play();
    }

    protected override void OnDisabled()
    {
        Stop();
        Clear(withChildren: false);
    }

    protected override void OnLateFrame() => Simulate(GameTime.Delta * SimulationSpeed);

    /// <summary>Lets time pass.</summary>
    public void Simulate(float seconds)
    {
        if (seconds <= 0)
            return;
        Move(seconds);
        if (IsPlaying)
            Emit(seconds);
    }

    private void Move(float seconds)
    {
        _sinceTrail += seconds;
        var notesTrails = TrailTime > 0 && _sinceTrail >= TrailTime / LongestTrail;
        if (notesTrails)
            _sinceTrail = 0;
        var slowing = MathF.Max(0, 1 - Drag * seconds);
        var particles = CollectionsMarshal.AsSpan(_particles);
        for (var i = particles.Length - 1; i >= 0; i--)
        {
            ref var particle = ref particles[i];
            particle.Age += seconds;
            if (particle.Age >= particle.Lifetime)
            {
                Remove(i);
                continue;
            }
            particle.Velocity.Y -= Gravity * seconds;
            particle.Velocity *= slowing;
            particle.Position += particle.Velocity * seconds;
            particle.Turn += particle.TurnSpeed * seconds;
            if (!notesTrails)
                continue;
            var trail = _trails[particle.Trail];
            if (trail.Length == 0)
            {
                BeginTrail(particle.Trail, particle.Position);
                continue;
            }
            trail.AsSpan(0, LongestTrail - 1).CopyTo(trail.AsSpan(1));
            trail[0] = particle.Position;
        }
    }

    private void Emit(float seconds)
    {
        var before = _time;
        _time += seconds;
        _owed += Rate * seconds;
        for (; _owed >= 1; _owed--)
            Bear();
        Burst(before, _time);
        if (_time < Duration)
            return;
        _time -= Duration;
        IsPlaying = Loops;
        if (Loops)
            Burst(-1, _time);
    }

    /// <summary>Emits the bursts that are due after one moment and up to another.</summary>
    private void Burst(float after, float until)
    {
        foreach (var burst in Bursts)
        {
            if (burst.Time <= after || burst.Time > until)
                continue;
            for (var i = 0; i < burst.Count; i++)
                Bear();
        }
    }

    private void Bear()
    {
        if (_particles.Count >= MaxParticles)
            return;
        var (place, direction) = ChooseStart();
        if (Space == ParticleSpace.World)
        {
            place = Transform.ToWorld(place);
            direction = Mathematics.Rotate(Transform.Rotation, direction);
        }
        if (!_freeTrails.TryPop(out var trail))
        {
            trail = _trails.Count;
            _trails.Add([]);
        }
        BeginTrail(trail, place);
        _particles.Add(new()
        {
            Position = place,
            Velocity = direction * Choose(Speed),
            Colour = Colour,
            Size = Choose(Size),
            Turn = Choose(Turn),
            TurnSpeed = Choose(TurnSpeed),
            Lifetime = Choose(Lifetime),
            Trail = trail,
        });
    }

    private void BeginTrail(int trail, float3 place)
    {
        if (TrailTime > 0 && _trails[trail].Length == 0)
            _trails[trail] = new float3[LongestTrail];
        _trails[trail].AsSpan().Fill(place);
    }

    private void Remove(int index)
    {
        _freeTrails.Push(_particles[index].Trail);
        _particles[index] = _particles[^1];
        _particles.RemoveAt(_particles.Count - 1);
    }

    private (float3 Place, float3 Direction) ChooseStart()
    {
        var turn = _random.NextFloat() * MathF.Tau;
        var round = new float3(MathF.Cos(turn), MathF.Sin(turn), 0);
        switch (Shape)
        {
            case EmitterShape.Cone:
                var part = MathF.Sqrt(_random.NextFloat());
                var lean = Angle * part * Mathematics.DegreesToRadians;
                return (round * (Radius * part), round * MathF.Sin(lean) + new float3(0, 0, MathF.Cos(lean)));
            case EmitterShape.Sphere:
                var height = _random.NextFloat() * 2 - 1;
                var direction = round * MathF.Sqrt(1 - height * height) + new float3(0, 0, height);
                return (direction * (Radius * MathF.Cbrt(_random.NextFloat())), direction);
            case EmitterShape.Box:
                var place = new float3(_random.NextFloat(), _random.NextFloat(), _random.NextFloat()) - new float3(0.5f);
                return (place * BoxSize, new(0, 0, 1));
            default:
                return (default, new(0, 0, 1));
        }
    }

    private float Choose(float2 range) => range.X + (range.Y - range.X) * _random.NextFloat();
}
