/*
 * Shows the card that joins the formation, with its model and cost, above the cards it could
 * replace. A tap on a place of the formation reaches Replace, which swaps the cards, updates the
 * list and starts a short wait before closing. The close buttons take another path, which plays an
 * animation first and ignores further input through _isLeaving.
 */
using System.Collections;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>Lets the player choose the card of the formation that another card replaces.</summary>
public class RoleReplaceMountView : RoleReplaceMountViewBase
{
    /// <summary>The size of the model, compared with the screen of its card.</summary>
    private const float ModelScale = 0.5f;

    /// <summary>
    /// How long the changed formation stays visible before the screen closes.
    /// </summary>
    private const float CloseSeconds = 0.25f;

    /// <summary>The rotation of the model in degrees.</summary>
    private static readonly float3 DefaultRotation = new(0, 198.74f, 0);

    private CardDataManager _cardDataManager = null!;
    private UiFXImage _fx = null!;
    /// <summary>
    /// The wait started by Replace. OnEnd stops it, so that it can't close the screen after its
    /// end.
    /// </summary>
    private Coroutine? _closing;
    private bool _isLeaving;

    /// <summary>The card that joins the formation.</summary>
    public PlayerCardInfo Info { get; private set; } = null!;

    public override object MakeExample(RunnableNode context)
    {
        FormationExample.Make(context);
        return new SelectListItem { info = context.Require<CardDataManager>().GetCardInfo(2010) };
    }

    public override void OnStart()
    {
        base.OnStart();
        Info = (Parameter as SelectListItem)?.info ?? throw new Exception("There is no card that could replace another one.");
        _isLeaving = false;
        var card = Info.CardBaseInfo;
        _fx.Play(card.ModelAssets);
        // A card with a scale of 1.2 is shown here at 0.6.
        _fx.SetScaleRate(card.ShowModelScale * ModelScale);
        _fx.Transform.LocalRotation = Mathematics.FromEuler(DefaultRotation);
        m_Cost.Text = Digits.Of(card.Cost);
        ShowFormation();
    }

    public override void OnEnd()
    {
        RoutineManager.Stop(ref _closing);
        _fx.Stop();
        base.OnEnd();
    }

    /// <summary>Replaces a card of the formation, and closes the screen soon after.</summary>
    public void Replace(int targetKey)
    {
        // While the closing animation runs, the swap isn't even tried. If the manager refuses it,
        // the screen stays open and unchanged.
        if (_isLeaving || !_cardDataManager.SwapFormationListData(Info.Key, targetKey))
            return;
        // CardFormationPanelView listens to this event and reloads its lists, so the swap must be
        // done before.
        UIEventSystemExtend.Broadcast(UIDefines.CardFormationPanel.Name);
        ShowFormation();
        _closing = RoutineManager.Instance.Start(CloseSoon());
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _cardDataManager = Context.Require<CardDataManager>();
        _fx = m_Fx.Transform!.GetComponent<UiFXImage>()!;
    }

    protected override void OnCloseClick()
    {
        if (_isLeaving)
            return;
        // Set before the animation, so that a second click can't start it again.
        _isLeaving = true;
        _fx.Stop();
        TweenHelper.ClosePopupWindow(m_Panel.Transform!, m_Close2.Transform, () => Handle!.Close(false));
    }

    protected override void OnClose2Click() => OnCloseClick();

    private void ShowFormation() => m_FormationList.Datacontext = _cardDataManager.GetSelectedFormation(true, this, out _, out _);

    private IEnumerator CloseSoon()
    {
        yield return new WaitForSeconds(CloseSeconds);
        Handle!.Close(false);
    }
}
