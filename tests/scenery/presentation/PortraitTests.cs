/*
 * Photographs each model listed in portraits.json and fails when the stored picture no longer
 * matches, after writing a new one to be copied by hand. The test walks through the settings, lets
 * Take draw the model once at plain size and gives that to IsLike. Only a missing or differing
 * picture is drawn again, larger, and encoded. Take builds a scene of model, camera and sun, reads
 * the pixels back and passes them with the triangles of FindShadow to Join, which lays the model
 * over its shadow and shrinks both. Each scene is destroyed before the next model is put up.
 */
using System.Text.Json;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using SkiaSharp;

namespace Gallery.Tests.Presentation;

/// <summary>
/// Cards, units and buildings have pictures of their models, which are taken here: portraits.json says from where. They lie in the
/// content.
/// </summary>
public sealed class PortraitTests
{
    private const int Width = 640, Height = 400;

    /// <summary>Edges are smoothed by making the picture so much larger first.</summary>
    private const int Smooth = 3;

    private const int Quality = 90;

    /// <summary>How far the colours of a model may be apart on average, of 255. Storing it makes up to 3.</summary>
    private const double Tolerance = 5;

    /// <summary>
    /// In terms of the view, not of the world: X runs along the camera's right, Y upwards, Z along
    /// the ground to the camera. Take turns it with the camera, so every model is lit from the same
    /// side of its picture.
    /// </summary>
    private static readonly float3 TowardsSun = new(-0.52f, 0.62f, 0.58f);
    /// <summary>
    /// The alpha is for the shadow as a whole. Join draws the triangles opaque and applies the 128
    /// only to the finished layer.
    /// </summary>
    private static readonly SKColor Shadow = new(0x0B, 0x1A, 0x2C, 128);

    [Fact]
    public void Pictures_show_the_models_as_they_are()
    {
        using var file = File.OpenRead(Path.Combine(Shelf.Folder("../tests/scenery/presentation"), "portraits.json"));
        // The web options match names whatever their case. A number that is left out becomes 0.
        var settings = JsonSerializer.Deserialize<Dictionary<string, Portrait>>(file, JsonSerializerOptions.Web)!;
        using var gallery = new Gallery(320, 200);
        var changed = new List<string>();
        foreach (var (model, portrait) in settings)
        {
            var stored = Path.Combine(Shelf.Folder("pictures"), model + ".webp");
            // Whether anything has changed is seen without smooth edges, too, at a ninth of the cost.
            using var rough = Take(gallery, model, portrait, larger: 1);
            // No stored picture counts as changed, so a new model needs just its entry in the
            // settings.
            if (File.Exists(stored) && IsLike(rough, stored))
                continue;
            using var picture = Take(gallery, model, portrait, Smooth);
            var made = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../gallery/pictures", model + ".webp"));
            // The folder is taken from the full path, so a model whose name contains a folder gets
            // that one, too.
            Directory.CreateDirectory(Path.GetDirectoryName(made)!);
            File.WriteAllBytes(made, picture.Encode(SKEncodedImageFormat.Webp, Quality).ToArray());
            // The model has the bare name already. A picture that is there keeps its header.
            if (File.Exists(stored))
                File.Delete(made + ".meta");
            else
                File.WriteAllText(made + ".meta", $$"""{ "$address": "picture/{{model}}" }""" + "\n");
            changed.Add(model);
        }
        // Asked before the assertion below, which would end the test first whenever a picture has
        // changed.
        gallery.ShouldBeSound();
        // Fails only after all models, so that one run makes every picture that is needed.
        Assert.True(changed.Count == 0,
            $"These have changed: {string.Join(" ", changed)}. Copy them from artifacts/gallery/pictures to content/pictures.");
    }

    private static SKBitmap Take(Gallery gallery, string model, Portrait portrait, int larger)
    {
        // Holds camera and sun, which go with it at the end. The model isn't part of it and is
        // destroyed by itself.
        var stage = new GameObject("Portrait");
        var thing = Shelf.Put(model);
        // Where any link is missing, the component, the baked clips or one of that name, the model
        // keeps the pose it was put up with and no error is raised.
        if (thing.GetComponent<MovingModel>()?.Baked?.Clips.FirstOrDefault(clip => clip.Name == portrait.Clip)?.Animation is { } pose)
        {
            var player = thing.AddComponent<ClipPlayer>();
            player.PlaysWhenEnabled = false;
            player.Clip = pose;
            // Time is a share of the clip: 0.5 shows a clip of 2 seconds as it is after 1 second.
            player.Show(pose.Seconds * portrait.Time);
        }
        var camera = new GameObject("Camera", stage).AddComponent<Camera>();
        camera.Target = new(Width * larger, Height * larger, depthBits: 24);
        camera.FieldOfView = 12;
        // Fully transparent, so that alpha 0 marks the places without a model. Join needs this to
        // let the shadow through.
        camera.ClearColour = default;
        var (turn, pitch) = (portrait.Turn * MathF.PI / 180, portrait.Pitch * MathF.PI / 180);
        // A vector of length 1 from the model to the camera. Turn 0 and pitch 0 give (0, 0, 1),
        // turn 90 gives (-1, 0, 0), and pitch 30 lifts Y to 0.5.
        var away = new float3(-MathF.Sin(turn) * MathF.Cos(pitch), MathF.Sin(pitch), MathF.Cos(turn) * MathF.Cos(pitch));
        camera.Transform.Rotation = Mathematics.LookRotation(-away, float3.UnitY);
        var right = camera.Transform.Right;
        // Height and Side move the camera after it has been turned, so the view keeps its
        // direction and only its middle shifts.
        camera.Transform.Position = away * portrait.Distance + float3.UnitY * portrait.Height + right * portrait.Side;
        // The way to the camera is flattened and brought back to length 1 first. Otherwise a
        // steeper pitch would change the height of the sun and the length of the shadows.
        var sun = Mathematics.Normalise(right * TowardsSun.X + float3.UnitY
            * TowardsSun.Y + Mathematics.Normalise(away with { Y = 0 }) * TowardsSun.Z);
        var isDark = model.StartsWith("enemy", StringComparison.Ordinal) || model.StartsWith("boss", StringComparison.Ordinal);
        new GameObject("Sun", stage).AddComponent<SceneLight>().Light = new()
        {
            Sun = sun,
            SunColour = Colour.FromHex("#FFC48E") * (isDark ? 2.7f : 2.1f),
            SkyColour = Colour.FromHex("#8DB2DC") * (isDark ? 1.5f : 0.95f),
            GroundColour = Colour.FromHex("#5C5A6C") * 0.6f,
            HazeRange = 0,
        };
        gallery.Run(2);
        // Four bytes for each pixel: three times as large makes 1920 * 1200 * 4 = 9,216,000 bytes.
        var pixels = new byte[Width * Height * larger * larger * 4];
        Gallery.Device.Read(camera.Target!, pixels);
        // The shadow is worked out from the living model and camera, so this has to come before
        // they are destroyed.
        var picture = Join(pixels, FindShadow(thing, camera, sun), larger);
        Lifetime.DestroyNow(thing);
        Lifetime.DestroyNow(camera.Target!);
        Lifetime.DestroyNow(stage);
        return picture;
    }

    /// <summary>All corners of the model on the ground, as the sun throws them there, three for each triangle.</summary>
    private static SKPoint[] FindShadow(GameObject thing, Camera camera, float3 sun)
    {
        var parts = new List<MeshRenderer>();
        thing.GetComponentsInChildren(parts);
        // Each corner slides away from the sun until its height is 0. With a sun of (-0.6, 0.8,
        // 0), a corner at height 2 goes 2 / 0.8 = 2.5 along it and lands 1.5 further in X. Corners
        // below the ground stay where they are. The last step counts Y from the top, as Skia does.
        return [.. from part in parts
                   from corner in IndicesOf(part.Mesh!)
                   let place = part.Transform.ToWorld(part.Mesh!.Positions[corner])
                   let seen = camera.WorldToScreen(place - sun * (MathF.Max(0, place.Y) / sun.Y))
                   select new SKPoint(seen.X, camera.Target!.Height - seen.Y)];
    }

    /// <summary>
    /// A mesh without indices has its corners in order, three for each triangle.
    /// </summary>
    private static int[] IndicesOf(Mesh mesh) =>
        mesh.Indices.IsEmpty ? [.. Enumerable.Range(0, mesh.VertexCount)] : mesh.Indices.ToArray();

    private static SKBitmap Join(byte[] pixels, SKPoint[] shadow, int larger)
    {
        var (width, height) = (Width * larger, Height * larger);
        using var large = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        using var thing = new SKBitmap(large.Info);
        // The rows come in from the bottom up, but a bitmap starts at the top: of 400 rows, row 0
        // goes to 399.
        for (var y = 0; y < height; y++)
            pixels.AsSpan(y * width * 4, width * 4).CopyTo(thing.GetPixelSpan()[((height - 1 - y) * width * 4)..]);
        // Blur and transparency belong to the layer and take effect when it is restored. If each
        // triangle were transparent by itself, the shadow would be darker wherever two overlap.
        // The blur grows with the picture, so it is as soft at every size once shrunk.
        using (var canvas = new SKCanvas(large))
        using (var soft = SKImageFilter.CreateBlur(larger * 2, larger * 2))
        using (var layer = new SKPaint { ImageFilter = soft, Color = SKColors.White.WithAlpha(Shadow.Alpha) })
        using (var paint = new SKPaint { Color = Shadow.WithAlpha(255) })
        {
            canvas.SaveLayer(layer);
            canvas.DrawVertices(SKVertexMode.Triangles, shadow, null, null, paint);
            canvas.Restore();
            canvas.DrawBitmap(thing, 0, 0, new SKSamplingOptions());
        }
        return large.Resize(new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Premul),
            new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
    }

    /// <summary>
    /// Compares the average difference of all bytes with Tolerance: 1000 counted bytes may differ
    /// by 5000 together. Pixels that are empty in both pictures aren't counted, since a wide
    /// background would hide a change in a small model. Two empty pictures are alike.
    /// </summary>
    private static bool IsLike(SKBitmap picture, string file)
    {
        using var stored = SKBitmap.Decode(file, picture.Info);
        var one = picture.GetPixelSpan();
        var other = stored.GetPixelSpan();
        var difference = 0L;
        var count = 0;
        for (var i = 0; i < one.Length; i++)
        {
            // The alpha of the pixel that this byte belongs to: bytes 4 to 7 all give 7.
            var alpha = i | 3;
            if (one[alpha] == 0 && other[alpha] == 0)
                continue;
            difference += Math.Abs(one[i] - other[i]);
            count++;
        }
        return difference <= Tolerance * count;
    }

    /// <summary>From where a model is seen: how far the camera stands to its left and above, how far away, and what it looks at.</summary>
    private sealed record Portrait(float Turn, float Pitch, float Distance, float Height, float Side, string Clip, float Time);
}
