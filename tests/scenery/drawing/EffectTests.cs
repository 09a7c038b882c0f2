/*
 * Puts particles, a line, a text, a see-through tower and a trail into one picture and compares it
 * as a whole. The helpers build the paint and the particle systems, and the test then sets what
 * differs between them. Sixty frames pass while the projectile flies, because particles and trail
 * need time to build up, and only the last is drawn to be seen. The seed and the fixed number of
 * frames keep the picture the same from run to run.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Gallery.Tests.Drawing;

public class EffectTests
{
    [Fact]
    public void Smoke_sparks_a_bolt_a_trail_a_sign_and_a_ghost()
    {
        using var gallery = new Gallery();
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.ClearColour = Colour.FromHex("#2B3A44");
        camera.FieldOfView = 40;
        camera.Transform.Position = new(0, 3, -12);
        Shelf.Put("tower_arc").Transform.Position = new(-3, 0, 0);

        var smoke = PutParticles(new(3.2f, 0.5f, 0), NewPaint("#A9B7C0", BlendFactor.OneMinusSourceAlpha));
        smoke.Rate = 12;
        smoke.Speed = new(1, 1.6f);
        smoke.Size = new(0.8f, 1.3f);
        smoke.Lifetime = new(2.5f);
        smoke.Angle = 12;
        // The smoke fades in during the first fifth of its life, up to half opacity, and is gone
        // at its end, so no puff appears or vanishes at once.
        smoke.ColourOverLife = new() { Keys = [new(0, new(1, 1, 1, 0)), new(0.2f, new(1, 1, 1, 0.5f)), new(1, new(1, 1, 1, 0))] };
        smoke.SizeOverLife = new() { Keys = [new(0, 0.4f), new(1, 1.6f)] };

        var sparks = PutParticles(new(0, 0.3f, 0), NewPaint("#FFC46B", BlendFactor.One));
        // Nothing flows steadily. The sparks come from the one burst of 70 below, and without a
        // loop it does not come again.
        sparks.Rate = 0;
        sparks.Speed = new(4, 7);
        sparks.Size = new(0.08f, 0.14f);
        sparks.Lifetime = new(1.2f, 2);
        sparks.Gravity = 6;
        sparks.Bursts = [new() { Time = 0.4f, Count = 70 }];
        sparks.Loops = false;
        sparks.TrailTime = 0.15f;
        sparks.GetComponent<ParticleRenderer>()!.Shape = ParticleShape.Stretched;
        sparks.GetComponent<ParticleRenderer>()!.SharedMaterials =
            [NewPaint("#FFC46B", BlendFactor.One), NewPaint("#F0743A", BlendFactor.One)];

        var bolt = new GameObject("Bolt").AddComponent<LineRenderer>();
        bolt.SharedMaterial = NewPaint("#4FC3E8", BlendFactor.One);
        bolt.PointCount = 6;
        bolt.StartWidth = 0.16f;
        bolt.EndWidth = 0.05f;
        // Even points lie at 2.65 and odd ones at 2.2, which makes the zigzag. Point 1 is at
        // (-2.4, 2.2), and the last ends at x = 0.
        for (var i = 0; i < 6; i++)
            bolt[i] = new(-3 + i * 0.6f, 2.4f + (i % 2 == 0 ? 0.25f : -0.2f), 0);

        var sign = new GameObject("Sign").AddComponent<TextMesh>();
        sign.Text = "电弧塔\nLv.3";
        sign.Size = 0.35f;
        sign.Transform.Position = new(-3, -0.45f, -1);

        var ghost = Shelf.Put("tower_mortar");
        ghost.Transform.Position = new(-5.8f, 0, 0);
        var parts = new List<MeshRenderer>();
        ghost.GetComponentsInChildren(parts);
        // The tower's materials are made for solid things. Seeing through them takes the later
        // queue and the blend factors as well as the lower alpha.
        foreach (var material in parts.SelectMany(part => part.Materials))
        {
            material.RenderQueue = 3000;
            material.Colour = new(1, 1, 1, 0.35f);
            material.SetInt(ShaderProperty.Id("_SrcFactor"), (int)BlendFactor.SourceAlpha);
            material.SetInt(ShaderProperty.Id("_DstFactor"), (int)BlendFactor.OneMinusSourceAlpha);
        }

        var shot = Shelf.Put("projectile");
        var trail = shot.AddComponent<TrailRenderer>();
        trail.SharedMaterial = NewPaint("#F2A93B", BlendFactor.One);
        trail.StartWidth = 0.4f;
        trail.Time = 0.8f;
        Gallery.LookAway(() =>
        {
            // Parts run from 0 to 58/59, and Fly(1) adds the sixtieth frame at the end of the
            // path.
            for (var i = 0; i < 59; i++)
                Fly(i / 59f);
        });
        Fly(1);

        gallery.ShouldLookLike("effects");
        // Popups show the finished picture behind them, and nothing may shine through it.
        Assert.Empty(Gallery.Look().Pixels.Where((value, i) => i % 4 == 3 && value != 255));

        void Fly(float part)
        {
            // The path is a parabola from x = -4 to 4. It begins and ends at a height of 4.5 and
            // peaks at 6, where part is 0.5.
            shot.Transform.Position = new(-4 + 8 * part, 4.5f + 6 * part * (1 - part), 1);
            gallery.Run();
        }
    }

    private static ParticleSystem PutParticles(float3 place, Material material)
    {
        var thing = new GameObject("Particles");
        // The object stays switched off until renderer and seed are set, so the system does not
        // come alive with another seed.
        thing.SetActive(false);
        thing.Transform.Position = place;
        // A pitch of -90 turns the forward axis straight up.
        thing.Transform.Rotation = Mathematics.FromEuler(new(-90, 0, 0));
        thing.AddComponent<ParticleRenderer>().SharedMaterial = material;
        var particles = thing.AddComponent<ParticleSystem>();
        particles.Seed = 7;
        thing.SetActive(true);
        return particles;
    }

    /// <summary>A soft dot of one colour.</summary>
    private static Material NewPaint(string colour, BlendFactor target)
    {
        const int size = 32;
        var dot = new Texture2D(size, size);
        var pixels = new byte[size * size * 4];
        for (var i = 0; i < size * size; i++)
        {
            var (x, y) = (i % size - 15.5f, i / size - 15.5f);
            // The dot is solid near the middle and fades outwards. At a distance of 15.5 the cover
            // is 1.1 - 0.97 = 0.13, and in the corners it is clamped to 0.
            var cover = Math.Clamp(1.1f - MathF.Sqrt(x * x + y * y) / 16, 0, 1);
            pixels.AsSpan(i * 4, 4).Fill((byte)(cover * 255));
        }
        dot.SetPixels(pixels);
        var material = new Material(Shader.Find("Unlit")!) { RenderQueue = 3000, Colour = Colour.FromHex(colour), MainTexture = dot };
        material.SetInt(ShaderProperty.Id("_SrcFactor"), (int)BlendFactor.SourceAlpha);
        // One adds the paint to what is behind it, as light does; OneMinusSourceAlpha covers it,
        // as smoke does.
        material.SetInt(ShaderProperty.Id("_DstFactor"), (int)target);
        // Without depth of its own a soft dot cannot cut a square hole into others drawn after it.
        material.SetInt(ShaderProperty.Id("_ZWrite"), 0);
        material.SetInt(ShaderProperty.Id("_CullMode"), (int)CullMode.None);
        material.SetFloat(ShaderProperty.Id("_Glow"), target == BlendFactor.One ? 1 : 0);
        return material;
    }
}
