using Engine.Canvas;
using Engine.Content;
using Engine.Tests;
using Framework.Ui;

namespace Framework.Tests.Ui;

public sealed class ScreenFileTests : IDisposable
{
    private readonly UiStage _stage = new();
    private readonly GameLooks _looks = new();

    public void Dispose() => _stage.Dispose();

    private const string Ware = """
        <item width="400" height="96">
          <image sprite="row"/>
          <text key="Name" left="24" right="24"/>
        </item>
        """;

    [Theory]
    [InlineData("<items template='WareItem'><WareProvider/></items>")]
    [InlineData("<items><WareProvider/>" + Ware + "</items>")]
    public void A_screen_from_its_file_shows_records_and_hears_of_clicks(string items)
    {
        ContentAssembly.Register(typeof(UiPanel).Assembly);
        ContentAssembly.Register(typeof(WareProvider).Assembly);
        _looks.Add("WareItem", _looks.Read(Ware));
        _stage.Catalog.Provide("WareScreen", () => _looks.Read($"""
            <view>
              <image sprite="popup" left="0" top="0" width="480" height="480">
                <text key="Title" left="32" mid="44" font="button"/>
                <list key="Wares" left="32" width="400" top="96" height="260" maxSelection="1">
                  {items}
                </list>
                <button key="OK" style="primary" text="确定" right="32" bottom="32"/>
              </image>
              <mount key="Detail" left="500" right="0"/>
            </view>
            """));
        var key = _stage.Declare<WareScreen>("WareScreen", EnumUiType.Normal, hasView: false);

        UIHelper.Show(_stage.Focus, key);
        _stage.Run(3);

        var screen = WareScreen.Latest!;
        Assert.Empty(_stage.Journal.Errors);
        Assert.Equal("仓库", screen.View!.FindUiele("Title") is UiElement { Element: Label title } ? title.Text : "");
        // Of ten rows of 96, 8 apart, three are seen.
        var names = new List<Label>();
        screen.View.Root!.GetComponentsInChildren(names);
        Assert.Equal(["钢0", "钢1", "钢2"], names.Select(label => label.Text).Where(text => text.StartsWith('钢')));
        Assert.NotNull(screen.View.GetMount("Detail"));

        _stage.Click(340, 420);
        _stage.Click(100, 250);
        Assert.Equal("OK Wares1", screen.Heard);
    }

    public sealed class WareScreen : AbstractUiBusiness, IUiClickedEventHandler, IUiSelectedIndexEventHandler
    {
        public static WareScreen? Latest { get; private set; }

        public string Heard { get; private set; } = "";

        public override void OnStart()
        {
            base.OnStart();
            Latest = this;
            GetProperty<IUiText>("Title")!.Text = "仓库";
            GetProperty<IUiList>("Wares")!.Datacontext = Enumerable.Range(0, 10).Select(i => $"钢{i}").ToList();
        }

        public void OnClicked(string key) => Heard += key;

        public void OnSelectedIndex(string key, int index) => Heard += $" {key}{index}";
    }

    public sealed class WareItem : AbstractItemBusiness<string>
    {
        protected override void OnRefresh()
        {
            base.OnRefresh();
            GetProperty<IUiText>("Name")!.Text = data!;
        }
    }

    public sealed class WareProvider : UiListitemBusinessProvider<WareItem>;
}
