using Framework.Ui;
using Game.Screens;

namespace Game.Tests;

public class ScreenTests
{
    [Fact]
    public void EveryScreenHasAKeyThatOpensItOrSaysThatItIsMissing() => Assert.All(typeof(UIDefines).GetFields(), field =>
    {
        var key = Assert.IsType<UIKey>(field.GetValue(null));
        var problem = Record.Exception(() => key.BusinessProvider!.Create());
        Assert.True(problem == null || problem.Message.Contains(key.Name));
    });
}
