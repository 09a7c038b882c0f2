/*
 * Lets the player pick an amount from 1 to the record's Count and makes that many drawings. The
 * slider holds the choice: the add and reduce buttons only move its value, and its change event
 * leads to SetCount, which stores the amount and rewrites the amount and cost texts. OK hands the
 * stored amount to the item manager and, on success, broadcasts an event, shows what was got and
 * closes the panel.
 */
using Engine.Canvas;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <param name="DrawingKey">The drawing's item.</param>
/// <param name="Count">The most that there are materials and room for.</param>
/// <param name="ItemInfos">What one drawing is made of.</param>
public record DataProcessingSubPanelData(int DrawingKey, int Count, List<ItemInfo> ItemInfos);

/// <summary>Asks for the number of drawings, and makes them.</summary>
public class DataProcessingSubPanelView : DataProcessingSubPanelViewBase
{
    private DataProcessingSubPanelData _order = null!;
    private Slider _slider = null!;
    private int currentCount;

    public override object MakeExample(RunnableNode context) =>
        new DataProcessingSubPanelData(10002, 6, [new(ItemIds.Steel, 250), new(ItemIds.Stone, 250)]);

    public override void OnStart()
    {
        base.OnStart();
        // Must come before the slider is set, because a change event runs SetCount, which reads
        // _order.
        _order = Parameter as DataProcessingSubPanelData ?? throw new Exception("参数错误");
        _slider.MinValue = 1;
        _slider.MaxValue = _order.Count;
        _slider.Value = _order.Count;
        // Called directly, so that amount and texts are right even if the assignments above raise
        // no change event.
        SetCount(_order.Count);
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _slider = m_SliderRect.Transform!.GetComponent<Slider>()!;
        _slider.ValueChanged.Add(value => SetCount((int)value));
    }

    protected override void OnAddClick() => _slider.Value++;

    protected override void OnReduceClick() => _slider.Value--;

    protected override void OnClose1Click() => Handle!.Close();

    protected override void OnClose2Click() => Handle!.Close();

    /// <summary>Makes the drawings once, even if two fingers press the button at the same time.</summary>
    protected override void OnOKClick()
    {
        if (currentCount < 1)
            return;
        var made = Context.Require<ItemDataManager>().MakeDrawings(_order.DrawingKey, currentCount);
        if (!made.IsDone)
            return;
        UIEventSystemExtend.Broadcast(DrawingSynthesisNeedsItemBusiness.UIEvent);
        UIHelper.Show(Context, UIDefines.PropAwardShowUI, made.Got);
        // A further press now stops at the check for less than 1.
        currentCount = 0;
        Handle!.Close();
    }

    private void SetCount(int count)
    {
        currentCount = count;
        m_Count.Text = Digits.Of(count);
        // Each need is copied, so _order keeps the price of one drawing: 250 steel at a count of 6
        // gives 1500, and going back to 1 gives 250 again.
        var cost = _order.ItemInfos.ConvertAll(need => need with { Num = need.Num * count });
        m_Cost.Text = string.Format(m_Cost.Format, Context.Require<ItemDataManager>().Describe(cost));
    }
}
