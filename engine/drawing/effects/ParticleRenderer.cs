using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

public enum ParticleShape
{
    /// <summary>A square that faces the camera.</summary>
    Billboard,
    /// <summary>A square that is drawn out along its flight.</summary>
    Stretched,
    /// <summary>A square that lies on the ground.</summary>
    Flat,
    /// <summary>A mesh of its own.</summary>
    Mesh,
}

/// <summary>Shows the particles of the system on its object. The second material, if there is one, is for their trails.</summary>
public sealed class ParticleRenderer : Renderer
{
    [NonSerialized] private readonly Mesh _mesh = new() { Name = "Particles" };
    private readonly Ribbon _ribbon = new();
    [NonSerialized] private ParticleSystem? _system;

    public ParticleShape Shape;

    /// <summary>What each particle is where the shape is a mesh.</summary>
    public Mesh? ParticleMesh { get; set; }

    /// <summary>How much longer than wide a stretched particle is for each unit of its speed.</summary>
    public float Stretch = 0.1f;

    /// <summary>The frames of the texture, in columns and rows from the upper left. They run once in a life.</summary>
    public int2 Sheet = new(1, 1);

    /// <summary>In place of a sheet: the pictures, all in one texture, that run once in a life.</summary>
    public Sprite[] Sprites = [];

    public Material? TrailMaterial => SharedMaterials is [_, var trails, ..] ? trails : null;

    private ParticleSystem? System => _system ??= GetComponent<ParticleSystem>();

    /// <summary>
    /// Writes the particles, or their trails, as the camera sees them. Those that move along with their object are turned and sized like
    /// it, but stand round the origin.
    /// </summary>
    public void Bake(Mesh into, Camera camera, bool trails = false)
    {
        _ribbon.Clear();
        if (System is { } system)
        {
            var place = PlaceOf(system);
            if (trails)
                AddTrails(system, place, camera);
            else
                AddParticles(system, place, camera);
        }
        _ribbon.Write(into);
    }

    internal override Mesh? Show(Camera? camera, out float4x4 place)
    {
        place = float4x4.Identity;
        if (camera is null || System is not { ParticleCount: > 0 } system)
            return null;
        if (system.Space == ParticleSpace.Local)
            place = float4x4.Transformation(Transform.Position, Quaternion.Identity, float3.One);
        _ribbon.Clear();
        var own = PlaceOf(system);
        AddParticles(system, own, camera);
        var corners = _ribbon.IndexCount;
        if (TrailMaterial is not null && system.TrailTime > 0)
            AddTrails(system, own, camera);
        _ribbon.Write(_mesh, corners);
        return _mesh;
    }

    /// <summary>The matrix from the particles' own space to one that is turned and sized like the world.</summary>
    private float4x4 PlaceOf(ParticleSystem system)
    {
        if (system.Space == ParticleSpace.World)
            return float4x4.Identity;
        var scale = system.Scaling switch
        {
            ParticleScaling.Hierarchy => Transform.LossyScale,
            ParticleScaling.Local => Transform.LocalScale,
            _ => float3.One,
        };
        return float4x4.Transformation(default, Transform.Rotation, scale);
    }

    private void AddParticles(ParticleSystem system, in float4x4 place, Camera camera)
    {
        var scale = system.Scaling switch
        {
            ParticleScaling.Hierarchy => Transform.LossyScale.X,
            ParticleScaling.Local => Transform.LocalScale.X,
            _ => 1,
        };
        foreach (ref readonly var particle in system.Particles)
        {
            var life = particle.Age / particle.Lifetime;
            var colour = particle.Colour * (system.ColourOverLife?.Evaluate(life) ?? Colour.White);
            var size = particle.Size * (system.SizeOverLife?.Evaluate(life) ?? 1) * scale;
            var middle = place.Point(particle.Position);
            var frame = FrameAt(life);
            if (Shape == ParticleShape.Mesh)
            {
                if (!Lifetime.IsMissing(ParticleMesh))
                    _ribbon.Add(ParticleMesh,
                        float4x4.Transformation(middle, Mathematics.FromEuler(new(0, particle.Turn, 0)), new(size)), colour);
                continue;
            }
            var (right, up) = Sides(particle, place, camera, size);
            _ribbon.Add(middle - right - up, colour, frame.Min);
            _ribbon.Add(middle - right + up, colour, new(frame.X, frame.Max.Y));
            _ribbon.Add(middle + right + up, colour, frame.Max);
            _ribbon.Add(middle + right - up, colour, new(frame.Max.X, frame.Y));
            _ribbon.Close();
        }
    }

    /// <summary>The ways from the middle of a particle's square to its right and upper edges.</summary>
    private (float3 Right, float3 Up) Sides(in Particle particle, in float4x4 place, Camera camera, float size)
    {
        float3 right = camera.Transform.Right, up = camera.Transform.Up;
        if (Shape == ParticleShape.Flat)
        {
            right = new(1, 0, 0);
            up = new(0, 0, 1);
        }
        var flight = place.Direction(particle.Velocity);
        if (Shape == ParticleShape.Stretched && Mathematics.Length(flight) > 1e-4f)
        {
            up = Mathematics.Normalise(flight);
            right = Mathematics.Cross(up, camera.Transform.Forward);
            right = Mathematics.Length(right) > 1e-4f ? Mathematics.Normalise(right) : camera.Transform.Right;
            return (right * (size / 2), up * (size / 2 * (1 + Stretch * Mathematics.Length(flight))));
        }
        var turn = particle.Turn * Mathematics.DegreesToRadians;
        var (sine, cosine) = (MathF.Sin(turn) * size / 2, MathF.Cos(turn) * size / 2);
        return (right * cosine + up * sine, up * cosine - right * sine);
    }

    private void AddTrails(ParticleSystem system, in float4x4 place, Camera camera)
    {
        foreach (ref readonly var particle in system.Particles)
        {
            var life = particle.Age / particle.Lifetime;
            var colour = particle.Colour * (system.ColourOverLife?.Evaluate(life) ?? Colour.White);
            var before = place.Point(particle.Position);
            var trail = system.TrailOf(particle);
            // The particle may still be where its way was noted last.
            var first = trail.Length > 1 && trail[0] == particle.Position ? 1 : 0;
            if (first >= trail.Length)
                continue;
            _ribbon.Continue(before, before - place.Point(trail[first]), particle.Size, colour, 0, camera, isFirst: true);
            for (var i = first; i < trail.Length; i++)
            {
                var point = place.Point(trail[i]);
                var part = (i + 1f) / trail.Length;
                _ribbon.Continue(point, before - point, particle.Size * (1 - part), colour, part, camera, isFirst: false);
                before = point;
            }
        }
    }

    /// <summary>The part of the texture that is seen at a moment of the life, from 0 to 1.</summary>
    private Rect FrameAt(float life)
    {
        if (Sprites.Length > 0)
        {
            var sprite = Sprites[Math.Min((int)(life * Sprites.Length), Sprites.Length - 1)];
            var (rect, texture) = (sprite.Rect, sprite.Texture);
            return new(rect.X / texture.Width, rect.Y / texture.Height, rect.Width / texture.Width, rect.Height / texture.Height);
        }
        var count = Sheet.x * Sheet.y;
        var frame = Math.Min((int)(life * count), count - 1);
        return new(frame % Sheet.x / (float)Sheet.x, 1 - (frame / Sheet.x + 1f) / Sheet.y, 1f / Sheet.x, 1f / Sheet.y);
    }

    protected internal override void OnDestroyed() => Objects.Lifetime.Destroy(_mesh);
}
