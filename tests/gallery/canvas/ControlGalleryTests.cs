/*
 * Draws screens from markup in a ScreenGallery and holds the result against named pictures, or
 * against single pixels where a colour is the point. A test shows its markup, runs frames, sends
 * fingers and text in canvas units, runs frames again and then compares. The coordinates given to
 * Tap and Drag are therefore the same numbers as left and top in the markup above them. Longer
 * screens are read from XML files that lie beside this source file.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Input;

namespace Gallery.Tests.Canvas;

public class ControlGalleryTests
{
    /// <summary>
    /// The compiler fills in this source file's path where Here() is called without an argument, so
    /// the XML is read from the source folder and not from the build output.
    /// </summary>
    private static readonly string Folder = Path.GetDirectoryName(Here())!;

    [Fact]
    public void The_kit_looks_as_it_was_designed()
    {
        using var gallery = new ScreenGallery();
        var view = gallery.Show(File.ReadAllText(Path.Combine(Folder, "controls.xml")));
        gallery.Run(2);
        var buttons = new List<ButtonBase>();
        view.GetComponentsInChildren(buttons);
        ulong finger = 0;
        // Each button named "down" gets a finger of its own, numbered from 1, because a finger can
        // be in only one place. None is lifted before the comparison, so the buttons are drawn as
        // held.
        foreach (var button in buttons.Where(button => button.Name == "down"))
            InputQueue.PutFinger(++finger, ScreenSpace.ToScreen(button.RectTransform, button.RectTransform.Rect.Center));
        gallery.Run(2);
        view.Transform.Find("focus")!.GameObject.GetComponent<InputField>()!.Focus();
        view.Transform.Find("list")!.GameObject.GetComponent<Dropdown>()!.Open();
        gallery.Run(12);

        gallery.ShouldLookLike("controls");
    }

    [Theory]
    [InlineData("boxes")]
    [InlineData("cards")]
    public void Boxes_and_cards_look_as_they_were_designed(string scene)
    {
        using var gallery = new ScreenGallery();
        // Portraits are added before Show, so that their names, such as "tower_bolt-316", are
        // known when the markup is read. Two widths of one model give two names and don't replace
        // each other.
        foreach (var model in new[] { "tower_bolt", "tower_lens", "tower_arc", "bastion" })
        {
            gallery.AddPortrait(model, 316, 270);
            gallery.AddPortrait(model, 188, 174);
        }
        gallery.AddPortrait("worker", 272, 318, zoom: 1.35f, middle: -0.45f);
        gallery.Show(File.ReadAllText(Path.Combine(Folder, scene + ".xml")));
        gallery.Run(4);

        gallery.ShouldLookLike(scene);
    }

    [Fact]
    public void A_question_looks_as_it_was_designed()
    {
        using var gallery = new ScreenGallery();
        gallery.Show("""
            <view>
              <image sprite="page"/>
              <image colour="scrim"/>
              <popup Heading.text="移动研究院">
                <button style="close"/>
                <text font="speech" text="正在进行的研究会暂停，放好以后自动继续。要现在移动吗？"
                  left="32" right="32" top="112" height="88" anchor="upperLeft" mostLines="0"/>
                <button style="secondary" text="取消" left="32" bottom="32" width="280"/>
                <button style="primary" text="确定" right="32" bottom="32" width="280"/>
              </popup>
            </view>
            """);
        gallery.Run(3);

        gallery.ShouldLookLike("question");
    }

    [Fact]
    public void Sliders_switches_and_tabs_follow_the_finger()
    {
        using var gallery = new ScreenGallery(1280, 720);
        gallery.Show("""
            <view>
              <image sprite="page"/>
              <slider left="32" top="32" width="400"/>
              <switch left="480" top="32"/>
              <tabs left="32" top="128" width="536"><tab text="生产" isOn="true"/><tab text="防御"/><tab text="装饰"/></tabs>
              <joystick left="640" top="32" width="600" height="600"/>
            </view>
            """);
        gallery.Run(2);

        // The slider begins at 32 and is 400 wide, so the finger goes from near its left end to
        // 240 units along, or 60%. It also drifts 12 units down on the way.
        gallery.Drag(40, 68, 272, 80);
        gallery.Tap(520, 68);
        // This is 268 units into tabs that are 536 wide, the exact middle, and so on the second of
        // the three.
        gallery.Tap(300, 164);
        // The joystick's square has its centre at (940, 332). The finger stays down, so the
        // picture shows the stick while it is held.
        gallery.Drag(900, 300, 980, 260, lift: false);
        gallery.Run(12);

        gallery.ShouldLookLike("sliders-switches-tabs");
    }

    [Fact]
    public void A_drop_down_shows_what_was_chosen_and_scrolls_a_long_list()
    {
        using var gallery = new ScreenGallery(1280, 720);
        gallery.Show("""
            <view>
              <image sprite="page"/>
              <dropdown left="32" top="32" options="第一章 旧港|第二章 石桥|第三章 熔炉区|第四章 高塔|第五章 矿井|第六章 雪线|第七章 灯塔|第八章 终站"/>
            </view>
            """);
        gallery.Run(2);
        // The first tap opens the list, the second chooses from it and the third opens it again,
        // so one picture has both the chosen text and the list. The drag then moves the finger 140
        // units up.
        gallery.Tap(200, 68);
        gallery.Tap(200, 230);
        gallery.Tap(200, 68);
        gallery.Drag(200, 400, 200, 260);
        gallery.Run(40);

        gallery.ShouldLookLike("drop-down");
    }

    [Fact]
    public void A_field_shows_caret_selection_and_what_is_being_composed()
    {
        using var gallery = new ScreenGallery(1280, 720);
        gallery.Show("""
            <view>
              <image sprite="page"/>
              <field left="32" top="32" width="360"/>
              <field left="32" top="128" width="360" text="把第一座高炉放在矿石旁边，再看看"/>
              <longField name="introduction" left="32" top="224" width="360" characterLimit="100"/>
            </view>
            """);
        gallery.Run(2);
        gallery.Tap(100, 68);
        // Text goes to the queue and not to a named field, so the tap before it decides who
        // receives it. The composition is still open when the picture is taken.
        InputQueue.Type("钢石之城");
        InputQueue.Compose("de", 2);
        gallery.Run(12);
        gallery.ShouldLookLike("field-composing");

        // The gallery is the same one, so what was typed above carries over into the next two
        // pictures. Changing a step here can change the later ones too.
        gallery.Tap(100, 164);
        gallery.Drag(120, 164, 200, 164);
        gallery.Run(12);
        gallery.ShouldLookLike("field-selection");

        gallery.Tap(100, 300);
        // With its three line breaks this is 54 characters long, within the limit of 100, so
        // nothing has to be cut.
        InputQueue.Type("城里有三座楼塌了，不过高炉还热着。\n先派两个工人去清理，我带剩下的人把发电站修好。\n然后去看看矿石。\n晚安。");
        gallery.Run(12);
        gallery.ShouldLookLike("field-long");
    }

    [Fact]
    public void A_list_moves_behind_its_edges_and_shows_where_it_stands()
    {
        using var gallery = new ScreenGallery(1280, 720);
        // Nine rows of 88 with eight gaps of 8 make 856 units in a view of 400, which leaves 456
        // to scroll. The drag below covers 180 of them and keeps the finger down.
        gallery.Show($"""
            <view>
              <image sprite="page"/>
              <scroll left="32" top="32" width="400" height="400" Content.spacing="8">
                {string.Concat(
                  Enumerable.Range(1, 9).Select(i => $"<image sprite=\"row\" height=\"88\"><text left=\"24\" text=\"第 {i} 行\"/></image>"))}
              </scroll>
            </view>
            """);
        gallery.Run(2);
        gallery.Drag(200, 380, 200, 200, lift: false);

        gallery.ShouldLookLike("scroll");
    }

    [Fact]
    public void A_material_of_its_own_greys_one_picture_and_not_its_neighbour()
    {
        using var gallery = new ScreenGallery(320, 180);
        var view = gallery.Show(
            """<view><image colour="amber" left="0" width="960"/><image name="grey" colour="amber" right="0" width="960"/></view>""");
        var image = view.Transform.Find("grey")!.GameObject.GetComponent<Image>()!;
        // The effect is set on a copy, because a value set on a shared material would show on
        // whatever else draws with it.
        image.Material = new(image.Material!);
        image.Material.SetFloat(ShaderProperty.Id("_GrayEffect"), 1);
        gallery.Run(2);

        // Each image fills half of the window's 320 pixels, so x = 80 and x = 240 are the middles
        // of the plain and the grey one. Grey is checked as three equal channels, whatever the
        // shade.
        var picture = Gallery.Look();
        Assert.Equal((0xF2, 0xA9, 0x3B), picture[80, 90]);
        var (red, green, blue) = picture[240, 90];
        Assert.Equal(red, green);
        Assert.Equal(red, blue);
    }

    [Fact]
    public void A_window_of_any_shape_leaves_the_picture_whole()
    {
        using var gallery = new ScreenGallery(1280, 720);
        gallery.Show("""
            <view>
              <image sprite="page"/>
              <text font="display" text="守住了" anchor="middleCenter" y="-80"/>
              <button style="primary" text="继续" right="32" bottom="32"/>
              <chip right="32" top="32"><narrow right="32" top="104" width="192"/><text font="strong" text="12,480"/></chip>
              <button style="secondary" text="返回" left="32" bottom="32"/>
            </view>
            """);
        // Only the last size, 540 by 960, is compared, as "upright". The others, down to a single
        // pixel, have to be got through without an exception and without leaving traces in the
        // layout.
        foreach (var (width, height) in new[] { (720, 1280), (333, 77), (1919, 1079), (1, 1), (540, 960) })
        {
            Gallery.Resize(width, height);
            gallery.Run(2);
        }
        gallery.ShouldLookLike("upright");
        Gallery.Resize(1280, 720);
        gallery.Run(2);
        gallery.ShouldLookLike("wide");
    }

    private static string Here([System.Runtime.CompilerServices.CallerFilePath] string file = "") => file;
}
