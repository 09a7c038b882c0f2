using System.Collections;
using Engine.Drawing;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.World;
using Game.Modes;

namespace Game.Screens;

/// <summary>
/// The console below the view of a fight, with three platforms for the cards, the tank of build energy and the button of the bastion's
/// skill. The combat screen tells it what to show.
/// </summary>
public sealed class MainCombatConsole : Behaviour
{
    private const int SlotCount = Hand.SlotCount;

    /// <summary>The name of the state in which a platform is selected. It contains the platform's index.</summary>
    private const string ChangeFormat = "Change_{0}";

    private const string Idle = "Idle", Place = "Place", Consume = "Consume", Full = "Full", Ready = "SkillReady", Skill = "Skill";

    private const string LiquidShader = "Kelvor/Liquid";

    private const int StateCapacity = 4;

    /// <summary>The difference up to which the tank counts as full.</summary>
    private const float FullTolerance = 1e-6f;

    private static readonly int LiquidHeight = ShaderProperty.Id("_LiquidH");

    /// <summary>Seconds from the beginning of the preparation until the console opens.</summary>
    public float DelayTime = 2;

    /// <summary>The rotation of the cards' models about the up axis, in degrees.</summary>
    public float ModelAngle;

    public Transform[] Platforms = [];

    /// <summary>The plates with the prices of the cards.</summary>
    public Transform[] PropsInfo = [];

    /// <summary>The ring through which the supply on the ground is seen.</summary>
    public Transform? PropRefreshModel;

    /// <summary>The liquid in the tank of build energy.</summary>
    public MeshRenderer Liquid = null!;

    public GameObject PlatformConsoleObject = null!;
    public GameObject BuildEnergyObject = null!;
    public GameObject BaseSkillObject = null!;
    public GameObject DisplayBoardObject = null!;

    public AnimatorStateFrame PlaceStateFrame = new();
    public AnimatorStateFrame ExchangeStateFrame = new();
    public AnimatorStateFrame DisplaceStateFrame = new();

    /// <summary>The text with the build energy.</summary>
    public TextMesh BuildResource = null!;

    /// <summary>The text with the number of cards that can still be played.</summary>
    public TextMesh PropNum = null!;

    public Renderer BaseSkillMeshRenderer = null!;

    /// <summary>The size of a selected platform, and the amount by which platforms bounce when their size changes.</summary>
    public float EndScaleValue = 1.2f;
    public float ScaleShrink = 0.05f;

    /// <summary>The height at which the model of a selected card floats.</summary>
    public float MoveY = 1;

    // The times are in seconds.
    public float ScaleTime = 0.5f;
    public float ShrinkTime = 0.1f;

    private readonly PropModel[] _models = [new(), new(), new()];

    /// <summary>The running change of size of each platform.</summary>
    private readonly Tween?[] _scalings = new Tween?[SlotCount];

    /// <summary>The running movement of each card's model.</summary>
    private readonly Tween?[] _lifts = new Tween?[SlotCount];

    private float _liquidSize;

    /// <summary>Whether the tank was filled before. The first time shows no animation.</summary>
    private bool startGame;

    public Animator PlatformConsoleAnimator { get; private set; } = null!;
    public Animator BuildEnergyAnimator { get; private set; } = null!;
    public Animator BaseSkillAnimator { get; private set; } = null!;
    public Animator DisplayBoardAnimator { get; private set; } = null!;

    public AnimatorFSMStateManager PlatformConsoleFsmStateManager { get; private set; } = null!;
    public AnimatorFSMStateManager BuildEnergyFsmStateManager { get; private set; } = null!;
    public AnimatorFSMStateManager BaseSkillFsmStateManager { get; private set; } = null!;
    public AnimatorFSMStateManager DisplayBoardFsmStateManager { get; private set; } = null!;

    /// <summary>The shown cards by slot; null for an empty slot.</summary>
    public List<UsableItem?> PropItems { get; } = new(SlotCount);

    /// <summary>The status of the fight that the console was last told.</summary>
    public CombatStatus CurStatus { get; private set; } = CombatStatus.End;

    /// <summary>The slot of the selected card; -1 if there is none.</summary>
    public int SelectPropIndex { get; private set; } = -1;

    /// <summary>Whether the button still shows the last use of the bastion's skill.</summary>
    public bool UseSkill { get; internal set; }

    /// <summary>The callback that runs once, when the platforms open or have changed their cards.</summary>
    public Action? StateChangeCallBack { get; private set; }

    /// <summary>Whether the player may touch the platforms.</summary>
    public bool CanOperation() =>
        PlatformConsoleFsmStateManager.GetCurState() is { } state && (state == Idle || state.Contains("Change", StringComparison.Ordinal));

    /// <summary>
    /// Shows another status of the fight. In the preparation the console opens, and runs the callback as soon as it does.
    /// </summary>
    public void ChangeStatus(CombatStatus status, Action? callBack = null)
    {
        if (status == CurStatus)
            return;
        CurStatus = status;
        StateChangeCallBack = callBack;
        if (status == CombatStatus.Combat)
            SetAllPropStatus(true);
        else if (status == CombatStatus.Prepare)
            StartCoroutine(Open());
    }

    /// <summary>Shows the cards in the slots.</summary>
    public void RefreshProp(IReadOnlyList<UsableItem?>? items)
    {
        for (var i = 0; i < Math.Min(SlotCount, items?.Count ?? 0); i++)
        {
            var item = items![i];
            var shown = i < PropItems.Count ? PropItems[i] : null;
            if (i < PropItems.Count)
                PropItems[i] = item;
            else
                PropItems.Add(item);
            if (item == null || shown?.Entity != item.Entity)
                CreateProp(item, i);
            ShowPlate(item, i);
        }
    }

    /// <summary>Shows the price plate of a slot, which is grey if the card can't be played.</summary>
    public void SetUIStatus(int index, bool canUpgrade, bool canBuild, int resourcenum)
    {
        if ((uint)index >= PropsInfo.Length)
            return;
        var plate = PropsInfo[index];
        plate.GameObject.SetActive(true);
        var upgrade = plate.Find("Upgrade")!;
        upgrade.GameObject.SetActive(canUpgrade && canBuild);
        var number = plate.Find("ResourceNum")!.GetComponent<TextMesh>()!;
        number.Text = resourcenum.ToString();
        GrayEffect.Set(number, !canBuild);
        GrayEffect.Set(plate.Find("ResourceIcon")!.GetComponent<Renderer>()!, !canBuild);
    }

    /// <summary>Shows or hides the model of a card, and moves it within its platform's space.</summary>
    public void SetPropStatus(int index, bool active, float3 localPosition)
    {
        if ((uint)index >= SlotCount || _models[index].Object is not { } model)
            return;
        _lifts[index]?.Kill();
        model.SetActive(active);
        model.Transform.LocalPosition = localPosition;
    }

    public void SetAllPropStatus(bool active)
    {
        foreach (var model in _models)
            model.Object?.SetActive(active);
    }

    /// <summary>Removes the models of all cards.</summary>
    public void ClearProp()
    {
        foreach (var model in _models)
            model.Clear();
    }

    /// <summary>Shows how full the tank is, from 0 to 1.</summary>
    public void SetLiquidPercent(float percent)
    {
        foreach (var material in Liquid.Materials)
            material.SetFloat(LiquidHeight, percent * _liquidSize);
        // The surface would still cover the ground of an empty tank.
        Liquid.Enabled = percent > 0;
        if (MathF.Abs(percent - 1) <= FullTolerance)
            BuildEnergyFsmStateManager.ChangeState(Full);
        else if (startGame)
            BuildEnergyFsmStateManager.ChangeState(Consume);
        startGame = true;
    }

    /// <summary>Moves the liquids in an object to a layer on which they are drawn separately.</summary>
    public static void SetLiquidLayer(GameObject thing, int layer)
    {
        var renderers = new List<Renderer>();
        thing.GetComponentsInChildren(renderers, includeInactive: true);
        foreach (var renderer in renderers)
        {
            if (renderer is MeshRenderer or SkinnedMeshRenderer && Array.Exists(renderer.SharedMaterials, IsLiquid))
                renderer.GameObject.Layer = layer;
        }

        static bool IsLiquid(Material material) => material.Shader.Name == LiquidShader;
    }

    /// <summary>Selects the card in a slot instead of the last one, and lifts its model. -1 only ends the selection.</summary>
    public void SelectProp(int index)
    {
        if (index != SelectPropIndex)
            UnselectProp(SelectPropIndex);
        if (index < 0)
            return;
        SelectPropIndex = index;
        ChangeProp(index);
        if (index < Platforms.Length && !Lifetime.IsMissing(_models[index].Object))
            ScaleWithBounce(index, EndScaleValue, -ScaleShrink, MoveY);
    }

    public void UnselectProp(int index)
    {
        if (index < 0)
            return;
        CancelChangeProp();
        SelectPropIndex = -1;
        // The platform shrinks back even if its card was played in the meantime.
        if (index < Platforms.Length)
            ScaleWithBounce(index, 1, ScaleShrink, 0);
    }

    public void ChangeProp(int index) => PlatformConsoleFsmStateManager.ChangeState(string.Format(ChangeFormat, index));

    public void CancelChangeProp() => PlatformConsoleFsmStateManager.ChangeState(Idle);

    /// <summary>Lowers a platform, on consoles that have a state for it.</summary>
    public void StartChangeProp(int index) => PlatformConsoleFsmStateManager.ChangeState($"ChangeDown_{index}");

    public void SkillReady()
    {
        if (!UseSkill)
            BaseSkillFsmStateManager.ChangeState(Ready);
    }

    public void SkillCancelReady()
    {
        if (!UseSkill && BaseSkillFsmStateManager.GetCurState() == Ready)
            BaseSkillFsmStateManager.ChangeState(Idle);
    }

    public void SkillUse()
    {
        UseSkill = true;
        BaseSkillFsmStateManager.ChangeState(Skill);
    }

    internal void RunStateChangeCallBack()
    {
        var callback = StateChangeCallBack;
        // The callback may set the next one.
        StateChangeCallBack = null;
        callback?.Invoke();
    }

    internal void ScalePlatforms(float scale, float seconds)
    {
        for (var i = 0; i < Platforms.Length; i++)
            SetScaling(i, Platforms[i].TweenScale(scale, seconds));
    }

    internal void ScalePlates(float scale, float seconds)
    {
        foreach (var plate in PropsInfo)
            plate.TweenScale(scale, seconds);
    }

    protected override void OnCreated()
    {
        PlatformConsoleAnimator = PlatformConsoleObject.GetComponent<Animator>()!;
        BuildEnergyAnimator = BuildEnergyObject.GetComponent<Animator>()!;
        BaseSkillAnimator = BaseSkillObject.GetComponent<Animator>()!;
        DisplayBoardAnimator = DisplayBoardObject.GetComponent<Animator>()!;
        foreach (var part in new[] { BuildEnergyObject, BaseSkillObject, DisplayBoardObject })
            part.SetActive(false);
        foreach (var part in Platforms.Concat(PropsInfo))
            part.GameObject.SetActive(false);
        _liquidSize = MeasureHeight(Liquid.Mesh!);
        foreach (var material in Liquid.Materials)
            material.WarmUp(ShaderUse.Single);
        TextMesh.WarmUp();
        PlatformConsoleFsmStateManager = new(this, PlatformConsoleAnimator, StateCapacity);
        BuildEnergyFsmStateManager = new(this, BuildEnergyAnimator, StateCapacity);
        BaseSkillFsmStateManager = new(this, BaseSkillAnimator, StateCapacity);
        DisplayBoardFsmStateManager = new(this, DisplayBoardAnimator, StateCapacity);
    }

    protected override void OnStarted()
    {
        var platforms = PlatformConsoleFsmStateManager;
        for (var i = 0; i < SlotCount; i++)
            platforms.AddState(new MainPlatformConsoleChangeState(platforms, string.Format(ChangeFormat, i), i));
        platforms.AddState(new MainPlatformConsolePlaceState(platforms, Place));
        platforms.AddState(new MainPlatformConsoleExchangeState(platforms, "Exchange"));
        platforms.AddState(new MainPlatformConsoleDisplaceState(platforms, "Displace"));
        platforms.AddState(new CommonLagState(platforms, "Lag"));
        platforms.AddState(new PlatformConsoleIdleState(platforms, Idle));

        var energy = BuildEnergyFsmStateManager;
        energy.AddState(new CommonPlaceState(energy, Place));
        energy.AddState(new CommonConsumeState(energy, Consume));
        energy.AddState(new CommonIdleState(energy, Idle));
        energy.AddState(new BuildEnergyFullState(energy, Full));

        var skill = BaseSkillFsmStateManager;
        skill.AddState(new CommonPlaceState(skill, Place));
        skill.AddState(new CommonIdleState(skill, Idle));
        skill.AddState(new BaseSkillReadyState(skill, Ready));
        skill.AddState(new BaseSkillUseState(skill, Skill));

        var board = DisplayBoardFsmStateManager;
        board.AddState(new CommonPlaceState(board, Place));
        board.AddState(new CommonIdleState(board, Idle));

        foreach (var states in new[] { platforms, energy, skill, board })
            states.ChangeState(Idle);
    }

    protected override void OnFrame()
    {
        PlatformConsoleFsmStateManager.Update();
        BuildEnergyFsmStateManager.Update();
        BaseSkillFsmStateManager.Update();
        DisplayBoardFsmStateManager.Update();
    }

    protected override void OnDestroyed() => ClearProp();

    /// <summary>Shows the cards and their plates during a fight, and hides them otherwise.</summary>
    internal void ShowCards()
    {
        var isFighting = CurStatus == CombatStatus.Combat;
        SetAllPropStatus(isFighting);
        for (var i = 0; i < PropsInfo.Length; i++)
            PropsInfo[i].GameObject.SetActive(isFighting && i < PropItems.Count && PropItems[i] != null);
    }

    private IEnumerator Open()
    {
        yield return new WaitForSeconds(DelayTime);
        PlatformConsoleFsmStateManager.ChangeState(Place);
        Open(BuildEnergyObject, BuildEnergyFsmStateManager);
        Open(BaseSkillObject, BaseSkillFsmStateManager);
        Open(DisplayBoardObject, DisplayBoardFsmStateManager);
    }

    private static void Open(GameObject part, AnimatorFSMStateManager states)
    {
        part.SetActive(true);
        states.ChangeState(Place);
    }

    private void CreateProp(UsableItem? item, int index)
    {
        if (item?.Description?.Models is not { Count: > 0 } models)
        {
            _models[index].Clear();
            return;
        }
        var model = models[Math.Min(item.Count, models.Count - 1)];
        _models[index].Load(model.Asset, appearance => PutOnPlatform(appearance, item, index));
    }

    private void PutOnPlatform(AppearanceAsset appearance, UsableItem item, int index)
    {
        foreach (var renderer in appearance.Meshes.Concat<Renderer>(appearance.Skins))
            HideMapParts(renderer);
        var place = appearance.Transform;
        for (var i = 0; i < place.ChildCount; i++)
        {
            if (place.GetChild(i).Name.Contains("shadows", StringComparison.Ordinal))
                place.GetChild(i).GameObject.SetActive(false);
        }
        EngineUtility.SetLayer(place, Layers.Find("Top3D"), recursive: true);
        SetLiquidLayer(appearance.GameObject, Layers.Find("Top3DLiquid"));
        appearance.GameObject.Name = item.Entity.ToString();
        place.SetParent(Platforms[index], keepWorldPlace: false);
        place.LocalPosition = default;
        place.LocalRotation = Mathematics.FromEuler(new(0, ModelAngle, 0));
        place.LocalScale = new(item.Description!.Models[0].Scale);
        appearance.GameObject.SetActive(CurStatus == CombatStatus.Combat);
    }

    /// <summary>Hides the parts that a unit has only on the map. Their materials have "_1" in their names.</summary>
    private static void HideMapParts(Renderer renderer)
    {
        if (!Array.Exists(renderer.SharedMaterials, IsMapPart))
            return;
        foreach (var material in renderer.Materials.Where(IsMapPart))
            material.SetColour(MaterialConstant.COLOR, Colour.White with { W = 0 });

        static bool IsMapPart(Material material) => material.Name.Contains("_1", StringComparison.Ordinal);
    }

    private void ShowPlate(UsableItem? item, int index)
    {
        if (item == null)
        {
            if (index < PropsInfo.Length)
                PropsInfo[index].GameObject.SetActive(false);
            return;
        }
        SetUIStatus(index, item.Upgrade, item.ResourceEnough && !item.HasFallen, item.Cost);
        ShowNextStars(PropsInfo[index].Find("NextStars")!, item);
    }

    /// <summary>Shows how many stars the card's unit will have when the card is played, or how soon a fallen hero comes back.</summary>
    private static void ShowNextStars(Transform sign, UsableItem item)
    {
        sign.GameObject.SetActive(item.Upgrade || item.SecondsToReturn > 0);
        sign.GetComponent<TextMesh>()!.Text = item.SecondsToReturn > 0 ? $"{item.SecondsToReturn}秒" : new('★', item.Count + 1);
    }

    /// <summary>Changes the size of a platform with a bounce at the end, and the height of its card's model.</summary>
    private void ScaleWithBounce(int index, float scale, float bounce, float height)
    {
        var platform = Platforms[index];
        SetScaling(index, new TweenSequence()
            .Append(platform.TweenScale(scale, ScaleTime))
            .Append(platform.TweenScale(scale + bounce, ShrinkTime))
            .Append(platform.TweenScale(scale, ShrinkTime)));
        _lifts[index]?.Kill();
        _lifts[index] = _models[index].Object?.Transform.TweenLocalY(height, ScaleTime);
    }

    private void SetScaling(int index, Tween scaling)
    {
        _scalings[index]?.Kill();
        _scalings[index] = scaling;
    }

    private static float MeasureHeight(Mesh mesh)
    {
        var low = float.MaxValue;
        var high = float.MinValue;
        foreach (var corner in mesh.Positions)
        {
            low = MathF.Min(low, corner.Y);
            high = MathF.Max(high, corner.Y);
        }
        return high - low;
    }
}
