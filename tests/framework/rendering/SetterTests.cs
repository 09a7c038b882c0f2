/*
 * Places one setter at a time on a rendering stage and reads back the global shader value it
 * wrote, to pin down both the arithmetic and the moment of writing.
 */
using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;
using Framework.Rendering;

namespace Framework.Tests.Rendering;

public sealed class SetterTests : IDisposable
{
    private readonly RenderingStage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Theory]
    [InlineData(1f, 1f)]
    [InlineData(0f, 1.21875f)]
    public void The_scale_of_what_hangs_in_the_world_follows_the_window(float match, float scale)
    {
        // A match of 1 goes by the height, 1080 / 1080 = 1; a match of 0 goes by the width, 2340 /
        // 1920 = 1.21875.
        _stage.Place<GlobalHudScaleSetter>(setter => (setter.Key, setter.MatchWithOrHeight) = ("_HudScale", match));
        _stage.Device.WindowSize = (2340, 1080);
        _stage.Run();
        _stage.Run();

        Assert.Equal(scale, Read("_HudScale").X);
    }

    [Fact]
    public void Values_are_told_when_their_setter_becomes_active()
    {
        var wind = _stage.Place<GlobalVectorSetter>(setter => (setter.Key, setter.Value) = ("_Wind", new(1, 2, 3, 4)));
        // A change to an active setter isn't passed on by itself; it takes effect at the next
        // activation.
        wind.Value = new(5);
        Assert.Equal(new(1, 2, 3, 4), Read("_Wind"));

        wind.GameObject.SetActive(false);
        wind.GameObject.SetActive(true);
        Assert.Equal(new(5), Read("_Wind"));
    }

    [Fact]
    public void A_map_covers_its_part_of_the_ground()
    {
        _stage.Place<GlobalMapSetter>(map => (map.MapSize, map.MapCenter) = (new(200, 100), new(50, 0)));

        // The scale is one over the size, 1/200 and 1/100. The offset puts the centre at a half:
        // 0.5 - 50/200 = 0.25 and 0.5 - 0/100 = 0.5.
        Assert.Equal(new(0.005f, 0.01f, 0.25f, 0.5f), Read("_GlobalMap_ST"));
    }

    [Fact]
    public void Time_comes_in_four_remainders()
    {
        var scene = Scenes.Add("Later");
        _stage.Place<GlobalTimeSetter>();
        // 0.25 seconds at this scale make 1234.5, whose remainders by 1, 10, 100 and 1000 are 0.5,
        // 4.5, 34.5 and 234.5.
        GameTime.Scale = 4938;
        _stage.Run(0.25);
        // The scale and the added scene are put back before the assertion, since the stage's
        // Dispose resets neither and a failure would skip what follows.
        GameTime.Scale = 1;
        Scenes.Unload(scene);

        Assert.Equal(new(0.5f, 4.5f, 34.5f, 234.5f), Read("_GlobalTime"));
    }

    private static float4 Read(string name) => ShaderGlobals.GetVector(ShaderProperty.Id(name));
}
