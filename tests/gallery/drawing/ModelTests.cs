/*
 * Parses the text models of the content folder, sets them out in a grid before an orthographic
 * camera and compares one picture of them all. Each model is placed, turned and measured, and only
 * then scaled, so that large and small ones fill their cells alike. One palette and one Lit
 * material serve every model.
 */
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Objects;

namespace Gallery.Tests.Drawing;

public class ModelTests
{
    private static readonly string Folder = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content/models"));

    /// <summary>
    /// The order here is the order in the picture, six to a row from the top left; these 24 names
    /// fill four rows.
    /// </summary>
    private static readonly string[] Shown = [
        "headquarters", "steel_works", "stone_works", "energy_plant", "warehouse", "worker_house",
        "research_institute", "printer_hall", "worker", "hero_lancer", "hero_mason", "tower_bolt",
        "tower_mortar", "tower_arc", "tower_lens", "tower_pulse", "enemy_runner", "enemy_brute",
        "enemy_wasp", "boss_maw", "tree", "rock", "debris", "projectile",
    ];

    [Fact]
    public void Models_in_the_light_of_the_city()
    {
        using var gallery = new Gallery(1920, 1080);
        var palette = Palette.Parse(File.ReadAllText(Path.Combine(Folder, "palette.json")));
        var material = new Material(Shader.Find("Lit")!) { MainTexture = palette.Texture };
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.IsOrthographic = true;
        camera.OrthographicSize = 5.4f;
        camera.ClearColour = Colour.FromHex("#4E5A64");
        camera.Transform.Rotation = Mathematics.FromEuler(new(35, -30, 0));
        camera.Transform.Position = camera.Transform.Forward * -40;
        var (right, up) = (camera.Transform.Right, camera.Transform.Up);
        for (var i = 0; i < Shown.Length; i++)
        {
            var model = TextModel.Parse(Shown[i], File.ReadAllText(Path.Combine(Folder, Shown[i] + ".json")), palette).MakeObject(material);
            var (column, row) = (i % 6, i / 6);
            // Six columns of 3.2 and four rows of 2.7 make 19.2 by 10.8, just the camera's view at
            // 16:9. Model 8, in column 2 and row 1, lands 1.6 to the left and 0.35 up.
            model.Transform.Position = right * ((column - 2.5f) * 3.2f) + up * ((1.5f - row) * 2.7f - 1f);
            model.Transform.Rotation = Mathematics.FromEuler(new(0, 180, 0));
            // Becomes the distance of the farthest vertex from the model's own position, so it
            // must be taken before the scale is set. A distance of 3.8 gives a scale of 0.5.
            var size = 0f;
            foreach (var renderer in Parts(model))
            {
                foreach (var p in renderer.Mesh!.Positions)
                    size = MathF.Max(size, Mathematics.Length(renderer.Transform.ToWorld(p) - model.Transform.Position));
            }
            model.Transform.LocalScale = new(1.9f / size);
        }
        gallery.Run();

        gallery.ShouldLookLike("models");
    }

    private static List<MeshRenderer> Parts(GameObject model)
    {
        var parts = new List<MeshRenderer>();
        model.GetComponentsInChildren(parts);
        return parts;
    }
}
