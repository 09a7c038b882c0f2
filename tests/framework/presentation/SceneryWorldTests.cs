/*
 * Checks that static scenery is gathered into instanced draws by mesh and material. A rendering
 * world is placed with three groups of items, the stage runs, and the recorded draws are compared
 * by mesh, count, matrices and colours. Each instance carries its number both as X position and as
 * red, which lets the test trace it through the batches.
 */
using Engine.Content;
using Engine.Drawing;
using Framework.Presentation;
using Framework.Tests.Rendering;
using Framework.World;

namespace Framework.Tests.Presentation;

public sealed class SceneryWorldTests
{
    [Fact]
    public void Scenery_that_looks_alike_is_one_draw_for_each_1023()
    {
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        using var stage = new RenderingStage();
        var (trees, rocks) = (new Mesh { Name = "trees", Positions = [default, float3.UnitY, float3.UnitX] },
            new Mesh { Name = "rocks", Positions = [default, float3.UnitY, float3.UnitX] });
        var paint = new Material(Shader.Find("Lit")!);
        var group = new CombatPresentationGroupWrapper();
        group.systems.Add(new StandardRenderingSystemWrapper());
        stage.Place<SimpleRenderingWorld>(world =>
        {
            world.InfoAsset = new() { data = new() { groups = { group } } };
            // Whether they take shadows makes no difference.
            world.GameObject.AddComponent<StaticRendererConverter>().Renders =
                [Item(trees, 1400, true), Item(rocks, 3, true), Item(trees, 100, false)];
        });
        stage.Run();
        stage.Run();

        // Draws of the quad mesh are not scenery and are left out.
        var draws = stage.Device.Draws.Where(draw => draw.Call.Mesh != Mesh.Quad).ToArray();
        // The 1400 and 100 trees join into 1500, split into 1023 and 477. Sorting the texts keeps
        // the order of the draws out of the comparison.
        Assert.Equal(["rocks 3", "trees 1023", "trees 477"],
            draws.Select(draw => $"{draw.Call.Mesh.Name} {draw.Call.Count}").Order(StringComparer.Ordinal));
        // 1500 different X values prove that no tree is lost or drawn twice where the batches
        // meet.
        Assert.Equal(1500, draws.Where(draw => draw.Call.Mesh == trees)
            .SelectMany(draw => draw.Matrices).Select(place => place.Translation.X).Distinct().Count());
        // A colour takes four floats, so the fourth from the end is the red of the last instance,
        // and it must match that instance's X.
        Assert.All(draws, draw => Assert.Equal(draw.Matrices[^1].Translation.X, draw.Arrays[ShaderProperty.Id("_BaseColor")][^4]));
        Assert.Empty(stage.Errors);

        // Items that take no shadows are numbered from 1400 on, so the two groups of trees do not
        // share a number.
        StaticRendererItem Item(Mesh mesh, int count, bool receives) => new()
        {
            Mesh = mesh,
            Material = paint,
            ReceiveShadow = receives,
            Entities = [.. Enumerable.Range(receives ? 0 : 1400, count)
                .Select(i => new TRS { Position = new(i, 0, 0), MainColor = new(i, 0, 0, 1) })],
        };
    }
}
