using Engine.Canvas;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>A name and a description, with the area on the screen beside which they appear.</summary>
public class IntroduceParmaInfo
{
    /// <summary>The size of the described area in pixels.</summary>
    public float2 Size;

    /// <summary>The centre of the described area in pixels.</summary>
    public float3 Pos;

    public string Name = "";
    public string Introduce = "";
}

/// <summary>Describes an item or another thing in a box beside it, with an arrow that points to it.</summary>
public class CommonIntroducePanelView : CommonIntroducePanelViewBase
{
    /// <summary>The distance by which the picture of the arrow overlaps the edges of the box.</summary>
    private const float ArrowBelow = -9.5f, ArrowAbove = 12.5f, ArrowBeside = 12.6f;

    public override object MakeExample(RunnableNode context) => new IntroduceParmaInfo
    {
        Pos = new(Display.Width / 2, Display.Height / 2, 0),
        Name = "钢材",
        Introduce = "由炼钢厂炼出，用来建造和升级。",
    };

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter is not IntroduceParmaInfo about)
            throw new Exception("CommonIntroducePanelView Null Parameter!");
        m_IntroduceItemNameText.Text = about.Name;
        m_IntroduceText.Text = about.Introduce;
        var box = m_IntroduceTextBg.Transform!;
        LayoutPass.RebuildNow(box);
        Place(about, m_TextContainer.Transform!, box, m_IntroduceBgArrow.Transform!);
    }

    /// <summary>Describes an item beside the element that represents it.</summary>
    public static void ShowItem(RunnableNode context, IUiRect thing, int itemId)
    {
        var area = thing.ScreenRect;
        var item = context.Require<ItemDataManager>().GetItemInfo(itemId);
        UIHelper.Show(context, UIDefines.CommonIntroducePanel, new IntroduceParmaInfo
        {
            Size = area.Size,
            Pos = new(area.Center, 0),
            Name = item?.Name ?? "",
            Introduce = item?.Desc ?? "",
        });
    }

    protected override void OnMaskClick() => Handle!.Close();

    private static void Place(IntroduceParmaInfo about, RectTransform container, RectTransform box, RectTransform arrow)
    {
        var point = ScreenSpace.ToLocal(container, new(about.Pos.X, about.Pos.Y));
        var room = container.Rect;
        var size = box.Rect.Size;
        var tip = arrow.Rect.Size;
        var thing = about.Size / UiRoot.Instance!.RootCanvas.PixelsPerUnit;
        box.AnchorMin = box.AnchorMax = new(0.5f);
        var need = tip.Y + size.Y + thing.Y / 2;
        if (point.Y + need <= room.Max.Y)
        {
            var shift = Overhang(point.X, size.X, room.Min.X, room.Max.X);
            box.LocalPosition = new(point.X - shift, point.Y + (size.Y + tip.Y + thing.Y) / 2, 0);
            Point(arrow, new(0.5f, 0), 0, new(shift, ArrowBelow));
        }
        else if (point.Y - need >= room.Min.Y)
        {
            var shift = Overhang(point.X, size.X, room.Min.X, room.Max.X);
            box.LocalPosition = new(point.X - shift, point.Y - (size.Y / 2 + tip.Y + thing.Y / 2), 0);
            Point(arrow, new(0.5f, 1), 180, new(shift, ArrowAbove));
        }
        else
        {
            var shift = Overhang(point.Y, size.Y, room.Min.Y, room.Max.Y);
            var isRight = room.Max.X >= point.X + tip.Y + size.X + thing.X / 2;
            var away = size.X / 2 + tip.X + thing.X / 2;
            box.LocalPosition = new(point.X + (isRight ? away : -away), point.Y - shift, 0);
            Point(arrow, new(isRight ? 0 : 1, 0.5f), isRight ? -90 : 90, new(isRight ? -ArrowBeside : ArrowBeside, shift));
        }
    }

    /// <summary>The distance by which a box with this centre would exceed the limits.</summary>
    private static float Overhang(float middle, float size, float lowest, float highest) =>
        middle + size / 2 > highest ? middle + size / 2 - highest : middle - size / 2 < lowest ? middle - size / 2 - lowest : 0;

    private static void Point(RectTransform arrow, float2 anchor, float degrees, float2 offset)
    {
        arrow.AnchorMin = arrow.AnchorMax = anchor;
        arrow.LocalRotation = Mathematics.FromEuler(new(0, 0, degrees));
        arrow.AnchoredPosition = offset;
    }
}
