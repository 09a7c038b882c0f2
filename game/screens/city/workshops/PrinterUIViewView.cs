/*
 * Shows three drawings with name, description and owned number, and prints from the one whose
 * button is clicked. All three buttons lead to Print, which asks the item manager, shows its
 * answer as a tip and, on success, refreshes the numbers and shows what was got. A successful
 * print is also remembered until the screen ends, when the building shows the making.
 */
using System.Globalization;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>Prints a random item from a drawing. The drawing's quality decides which items are possible.</summary>
public class PrinterUIViewView : PrinterUIViewViewBase
{
    /// <summary>
    /// The order is tied to the screen: index 0 belongs to m_Name1, m_Desc1, m_Text1 and the first
    /// quality button, and so on.
    /// </summary>
    private static readonly int[] _drawings = [10002, 10003, 10004];

    private ItemDataManager _items = null!;
    private CommonTipManger _tips = null!;
    private ShownBuilding _hall;
    private bool _hasPrinted;

    public override object? MakeExample(RunnableNode context)
    {
        context.Require<ItemDataManager>().Update(new(_drawings[0], 3), true);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        _items = Context.Require<ItemDataManager>();
        _tips = Context.Require<CommonTipManger>();
        // A parameter of another type becomes null here instead of throwing.
        _hall = new(Parameter as BuildingSelectedItem);
        _hasPrinted = false;
        IUiText[] names = [m_Name1, m_Name2, m_Name3], descriptions = [m_Desc1, m_Desc2, m_Desc3];
        for (var i = 0; i < _drawings.Length; i++)
        {
            var drawing = _items.GetItemInfo(_drawings[i])!;
            names[i].Text = drawing.Name;
            descriptions[i].Text = drawing.Desc;
        }
        ShowCounts();
    }

    public override void OnEnd()
    {
        // Runs once at the end, however many prints succeeded, and not at all if none did.
        if (_hasPrinted)
            _hall.ShowMaking();
        base.OnEnd();
    }

    protected override void OnQuality1Click() => Print(_drawings[0]);

    protected override void OnQuality2Click() => Print(_drawings[1]);

    protected override void OnQuality3Click() => Print(_drawings[2]);

    protected override void OnClose1Click() => Handle!.Close();

    protected override void OnClose2Click() => Handle!.Close();

    private void Print(int drawing)
    {
        var print = _items.Print(drawing);
        // Comes before the check, so a refused print also gets its tip.
        _tips.ShowTip(print);
        if (!print.IsDone)
            return;
        _hasPrinted = true;
        ShowCounts();
        m_ModelShow.Transform!.GetComponent<UiAudioUseList>()?.PlayAudio(0);
        UIHelper.Show(Context, UIDefines.PropAwardShowUI, print.Got);
    }

    private void ShowCounts()
    {
        IUiText[] counts = [m_Text1, m_Text2, m_Text3];
        for (var i = 0; i < counts.Length; i++)
            counts[i].Text = string.Create(CultureInfo.InvariantCulture, $"Have: {_items.GetItemNum(_drawings[i])}");
    }
}
