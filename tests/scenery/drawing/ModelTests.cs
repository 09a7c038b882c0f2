/*
 * Sets twenty-four models out in six columns and four rows and compares the picture under the name
 * "models". Shelf.Fit places each one by the camera, which must have its size and position first.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Gallery.Tests.Drawing;

public class ModelTests
{
    /// <summary>
    /// The order decides the place: index 8 is column 2 of row 1, at (-1.6, 1.35). A twenty-fifth
    /// name would start a row at -6.75, below the camera's half height of 5.4.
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
        using var gallery = new Gallery();
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.IsOrthographic = true;
        camera.OrthographicSize = 5.4f;
        camera.ClearColour = Colour.FromHex("#4E5A64");
        camera.Transform.Rotation = Mathematics.FromEuler(new(35, -30, 0));
        camera.Transform.Position = camera.Transform.Forward * -40;
        for (var i = 0; i < Shown.Length; i++)
        {
            var model = Shelf.Put(Shown[i]);
            model.Transform.Rotation = Mathematics.FromEuler(new(0, 180, 0));
            Shelf.Fit(model, camera, new((i % 6 - 2.5f) * 3.2f, (1.5f - i / 6) * 2.7f), new(2.4f, 2.2f));
        }
        gallery.Run();

        gallery.ShouldLookLike("models");
    }
}
