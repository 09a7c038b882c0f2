using Engine.Content;
using Engine.Input;
using Engine.Machine;
using Framework.Actions;
using Framework.Ai;
using Framework.App;
using Framework.Base;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>Lets people talk, and goes on when they have done.</summary>
public class ShowDialogUI : ShowScreenTask
{
    /// <summary>Said where there is no such line.</summary>
    private static readonly TalkEntityGen _default = new() { Id = -1, NextTalkId = -1, IsSingle = true, TalkText = "未定义" };

    // What is lit meanwhile, as in UiNoviceMaskInfo.
    public SharedString FromTransformKey = new();
    public SharedVector2 FromTransformAnchor = new() { Value = new(0.5f) };
    public SharedVector2 FromTransformSizeOffset = new();
    public SharedVector2 FromTransformPosOffset = new();
    public SharedFloat FromTransformShape = new();

    /// <summary>The first line.</summary>
    public int TalkId;

    public float DialogOffsetY;

    protected NoviceGuideBehaviorManager Guide => RequireContext().SceneNode!.Require<NoviceGuideBehaviorManager>();

    public override void OnStart()
    {
        NoviceGuideBehaviorManager.SetInputEnabled(true);
        var scene = RequireContext().SceneNode!;
        var line = scene.Require<TalkDBModelGen>().GetData(TalkId);
        if (line == null)
            Log.Error("错误的对话id");
        var info = new UiNoviceMaskInfo
        {
            From = new()
            {
                Key = FromTransformKey.Value,
                Anchor = FromTransformAnchor.Value,
                SizeOffset = FromTransformSizeOffset.Value,
                PosOffset = FromTransformPosOffset.Value,
                Shape = FromTransformShape.Value,
            },
            Flags = UiNoviceMaskFlags.ShowMask,
        };
        Show(scene, UIDefines.DialogPanel, new object[] { info, line ?? _default, DialogOffsetY });
    }

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        Guide.TalkFrame = GameTime.Frame;
        return WaitForEnd();
    }
}

/// <summary>
/// A talk that the player hears only once. It waits until he reads nothing else, and is remembered as a guide with the number of its first
/// line.
/// </summary>
public class TellOnce : ShowDialogUI
{
    private bool IsKnown => Guide.GetGuideStep(TalkId) > 0;

    /// <summary>Leaves the beginning of the talk to the update, which waits for its time.</summary>
    public override void OnStart() { }

    /// <remarks>A talk that begins under a tap would take it from what the player means.</remarks>
    protected virtual bool IsTime(in BehaviorCall call) =>
        Touches.Count == 0
        && !UIHelper.IsShow(call.SceneNode!, UIDefines.CombatLoading)
        && IsCityFree.IsUncovered(call.SceneNode!);

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        if (!IsAsked)
        {
            if (IsKnown)
                return TaskReturn.Success;
            if (!IsTime(call))
                return TaskReturn.Running;
            base.OnStart();
        }
        if (base.OnNodeUpdate(call) != TaskReturn.Success)
            return TaskReturn.Running;
        if (!IsKnown)
            Guide.RecordStep(TalkId, 1);
        return IsOver() ? TaskReturn.Success : TaskReturn.Running;
    }

    /// <summary>Whether what follows the talk has ended, too.</summary>
    protected virtual bool IsOver() => true;
}

/// <summary>What people say around a level. In other levels nobody says anything.</summary>
public abstract class LevelTalk : TellOnce
{
    public int LevelId;

    protected sealed override TaskReturn OnNodeUpdate(in BehaviorCall call) =>
        call.SceneNode!.Require<LevelDataManger>().NowChapterLevelID == LevelId ? base.OnNodeUpdate(call) : TaskReturn.Success;
}

/// <summary>Holds a level back until people have talked.</summary>
public class TellBeforeLevel : LevelTalk
{
    private CombatMapMainSystem? _held;

    public override void OnEnd()
    {
        _held?.IsHeld = false;
        _held = null;
        base.OnEnd();
    }

    protected override bool IsTime(in BehaviorCall call)
    {
        _held = call.World!.FindSystem<CombatMapMainSystem>()!;
        _held.IsHeld = true;
        return _held.IsOpen;
    }
}

/// <summary>Lets people talk as soon as the last enemy has fallen. The result waits until they have done.</summary>
public class TellAfterLevel : LevelTalk, IAssetCollector
{
    /// <summary>
    /// The end of the chapter, if the level is its last one. It is played when the player leaves the result, and until it ends, he stays.
    /// Whoever closes the game before sees it in the city.
    /// </summary>
    public StoryAssetReference? Story;

    private MainCombatUIView? _fight;
    private CombatCompleteView? _result;
    private StoryInstance? _story;

    /// <summary>Whether the player has still to see the end of this chapter.</summary>
    private bool IsEndDue => Guide.GetGuideStep(GuideMarks.ChapterEnd) == LevelId;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Story]);

    public override void OnEnd()
    {
        if (_story is { Running: true })
            StoryManager.Instance.StopStory(_story.InstanceId);
        _story = null;
        _fight?.IsResultHeld = false;
        _fight = null;
        _result?.IsHeld = false;
        _result = null;
        base.OnEnd();
    }

    protected override bool IsTime(in BehaviorCall call)
    {
        if (OpenScreens.Find(call.SceneNode!, UIDefines.MainCombatUI.Name) is not { VM: MainCombatUIView { IsWon: true } fight })
            return false;
        // Whoever closed the game in the middle of the talk hears it again with his next victory, but has seen the end by then.
        if (Story != null && !IsEndDue && call.SceneNode!.Require<LevelDataManger>()[LevelId] is { PassCount: 1 })
            Guide.RecordStep(GuideMarks.ChapterEnd, LevelId);
        // A talk that comes too late waits until the result has been read.
        if (_fight == null && fight.IsResultDue)
            return IsLeaving();
        _fight = fight;
        fight.IsResultHeld = true;
        return fight.IsResultDue;
    }

    protected override bool IsOver()
    {
        _fight?.IsResultHeld = false;
        if (Story == null || !IsEndDue)
            return true;
        if (_story == null)
        {
            if (!IsLeaving())
                return false;
            _story = StoryManager.Instance.CreateStory(Story.GetKey())!;
            StoryManager.Instance.Run(_story, 1);
        }
        if (_story.Running)
            return false;
        Guide.RecordStep(GuideMarks.ChapterEnd, 0);
        return true;
    }

    /// <summary>Whether the player has read the result. From its first sight on he is held there.</summary>
    private bool IsLeaving()
    {
        if (OpenScreens.Find(RequireContext().SceneNode!, UIDefines.CombatComplete.Name)
            is not { Visible: true, VM: CombatCompleteView { Succeed: true } result })
            return false;
        _result = result;
        result.IsHeld = true;
        return result.IsLeaving;
    }
}

/// <summary>Lets somebody in the world say something, until the player has tapped it away. Nobody says nothing.</summary>
public unsafe class ShowMoveDialogUI : ShowScreenTask
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;

    /// <summary>Units above the speaker.</summary>
    public float YOffset = 10;

    public string Speak = "";

    public override void OnStart()
    {
        NoviceGuideBehaviorManager.SetInputEnabled(true);
        var call = RequireContext();
        if (call.World == null)
            return;
        var place = call.Native.Accessor.GetTranslation(call.Native.GetEntity(Entity), safety: true);
        if (place != null)
            Show(call.SceneNode!, UIDefines.MoveDialogPanel, new object[] { place->Value + Above, Speak });
    }

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        if (!IsAsked)
            return TaskReturn.Failure;
        if (Screen is { VM: MoveDialogPanelView box })
        {
            var body = call.Native.Accessor.Get<ActorBodyComponent>(call.Native.GetEntity(Entity), safety: true);
            if (body == null || body->Body == null)
                return TaskReturn.Failure;
            box.SetPos(body->Body->Transform.Position + Above);
        }
        return WaitForEnd();
    }

    private float3 Above => new(0, YOffset, 0);
}

/// <summary>Shows where an item can be won. One that no level gives is shown nowhere.</summary>
public class ShowGetMaterialFromChapterPanel : MonoBehaviorNode
{
    public SharedInt ItemId = new();

    private List<int>? chapterIds;

    public override void OnStart() =>
        chapterIds = RequireContext().SceneNode!.Require<ChapterSectionLevelDBModelGen>().GetChapterAwardList(ItemId.Value);

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        if (chapterIds is not { Count: > 0 })
            return TaskReturn.Failure;
        if (UIHelper.IsShow(call.SceneNode!, UIDefines.GetMaterialFromChapterPanel))
            return TaskReturn.Success;
        UIHelper.Show(call.SceneNode!, UIDefines.GetMaterialFromChapterPanel,
            new GetMaterialFromChapterData { ChapterIds = chapterIds, ItemKey = ItemId.Value });
        return TaskReturn.Running;
    }
}
