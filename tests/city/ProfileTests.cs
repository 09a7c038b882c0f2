/*
 * Plays the player's profile screens as a user would and compares the stored data, the items and
 * the labels afterwards. The tests open a screen, press its buttons by name and run some frames
 * before they look at the result. Name and introduction are both tried with markup in them, which
 * has to come out as plain letters. Three of the four tests also demand that the journey ends
 * without errors.
 */
using Engine.Canvas;
using Engine.Input;
using Framework.Services;
using Game.Data;
using Game.Screens;

namespace Game.Tests;

/// <summary>What the player tells about himself.</summary>
public sealed class ProfileTests : ScreenJourney
{
    private const string OldName = "旧名";

    private static PlayerCityDataManager Player => Scene.FindComponent<PlayerCityDataManager>(true)!;

    /// <summary>A new name costs 100 diamonds.</summary>
    [Theory]
    [InlineData("新名", 150, "新名", 50)]
    [InlineData("  八个字的新名字呢 ", 100, "八个字的新名字呢", 0)]
    [InlineData("<b>x</b>", 100, "<b>x</b>", 0)]
    [InlineData("一", 150, OldName, 150)]
    [InlineData("       ", 150, OldName, 150)]
    [InlineData("新名", 99, OldName, 99)]
    [InlineData(OldName, 150, OldName, 150)]
    public void A_new_name_is_paid_for_once(string written, int diamonds, string name, int left)
    {
        Player.PlayerName = OldName;
        Give(new ItemInfo(ItemIds.Diamond, diamonds));
        var profile = Open<PlayerInfoPanelView>(UIDefines.PlayerInfoPanel);
        profile.OnClicked("nameBtn");
        var screen = WaitForScreen<PlayerNameChangePanelView>(UIDefines.PlayerNameChangePanel);
        var field = Find(screen, "nameTxt").GetComponent<InputField>()!;
        // The second case has 8 letters and 3 blanks around them. A cut to 8 characters before the
        // trimming would leave only 6 of the letters that the test expects.
        field.CharacterLimit = 0;
        field.Text = written;
        screen.OnClicked("Button");
        // Pressed twice without a frame between, the button may take the price only once: 150 must
        // leave 50, and 100 must leave 0.
        screen.OnClicked("Button");
        Run(20);
        Assert.Equal(name, Player.PlayerName);
        Assert.Equal(left, Items.GetItemNum(ItemIds.Diamond));
        // The panel has to be closed just when the trimmed text is the player's name in the end.
        // The old name written again closes it without payment, while a refused name leaves it
        // open.
        Assert.Equal(name != written.Trim(), IsOpen(UIDefines.PlayerNameChangePanel));
        var shown = Find(profile, "nameTxt").GetComponent<Label>()!;
        Assert.Equal(name, shown.Text);
        Assert.False(shown.IsRich);
        Assert.Empty(Errors);
    }

    /// <summary>One diamond is enough for a plain count, whatever the price is.</summary>
    [Theory]
    [InlineData(0, "<color=#FF6A66>0</color>/100")]
    [InlineData(1, "1/100")]
    public void The_price_of_a_name_is_red_for_whoever_has_no_diamonds(int diamonds, string price)
    {
        Give(new ItemInfo(ItemIds.Diamond, diamonds));
        Assert.Equal(price, Text(Open<PlayerNameChangePanelView>(UIDefines.PlayerNameChangePanel), "priceTxt"));
    }

    [Fact]
    public void An_introduction_is_limited_kept_and_shown_letter_by_letter()
    {
        var profile = Open<PlayerInfoPanelView>(UIDefines.PlayerInfoPanel);
        Assert.Equal("未填写自我介绍", Text(profile, "describTxt"));
        // 11 characters of markup and 100 letters make 111, of which the limit of 60 keeps the
        // markup and 49 letters.
        var written = "<color=red>" + new string('长', 100);
        Write(written, "xbtn");
        Assert.Equal("", Player.PlayerIntroduce);
        Write(written, "Button");
        Assert.Equal(written[..60], Player.PlayerIntroduce);
        var shown = Find(profile, "describTxt").GetComponent<Label>()!;
        Assert.Equal(written[..60], shown.Text);
        Assert.False(shown.IsRich);
        // Whoever opens it again finds what he has written.
        profile.OnClicked("editBtn");
        WaitForScreen<SelfIntroduceChangePanelView>(UIDefines.SelfIntroduceChangePanel).OnClicked("Button");
        Assert.Equal(written[..60], Player.PlayerIntroduce);

        profile.OnClicked("copyBtn");
        Assert.Equal(PlayerDataManger.Instance.Uid, Clipboard.Text);
        var tip = WaitForScreen<CombatTipInfoPanelView>(UIDefines.CombatTipInfoPanel);
        Assert.False(Find(tip, "Bg").GameObject.IsActive);
        Assert.True(Find(tip, "Success").GameObject.IsActive);
        Assert.Empty(Errors);

        // Demands 0/60 at the start, so it only works until a text has been saved. In the second
        // call this also shows that the text dropped with xbtn is gone.
        void Write(string text, string key)
        {
            profile.OnClicked("editBtn");
            var screen = WaitForScreen<SelfIntroduceChangePanelView>(UIDefines.SelfIntroduceChangePanel);
            Assert.Equal("0/60", Text(screen, "numTxt"));
            Find(screen, "describTxt").GetComponent<InputField>()!.Focus();
            InputQueue.Type(text);
            Run(2);
            Assert.Equal("60/60", Text(screen, "numTxt"));
            screen.OnClicked(key);
            Run(20);
        }
    }

    [Fact]
    public void Experience_shows_as_it_comes()
    {
        var profile = Open<PlayerInfoPanelView>(UIDefines.PlayerInfoPanel);
        var (level, count) = (Player.PlayerLevel, Items.GetItemNum(ItemIds.PlayerExperience));
        // Brings the total to 46 whatever is there already: from 10 it adds 36. The level takes 40
        // of them, so the next one starts with 6.
        Items.AddItem(ItemIds.PlayerExperience, 40 - count + 6, true);
        Run(3);
        Assert.Equal($"{level + 1}", Text(profile, "levelTxt"));
        Assert.Equal("基地经验值:6/120", Text(profile, "ExpNumText"));
        Assert.Empty(Errors);
    }
}
