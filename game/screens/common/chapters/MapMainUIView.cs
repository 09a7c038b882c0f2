/*
 * Runs the world map. Given a CombatSystem, OnStart takes over its world and, if no car is there
 * yet, spawns the sections and a car at the section of the newest level, whose levels open after a
 * short wait. Each section entity carries its table id in EntityCount, which leads from an entity
 * back to its row. LateUpdate marks the sections in each frame, and a tap goes through PickSection
 * to OpenLevels or to a tip. Which sections are open, and the stock of resources, are read once
 * per start.
 */
using System.Collections;
using Engine.Canvas;
using Engine.Drawing;
using Engine.Entities;
using Engine.Input;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// The screen of the world map. It creates the places and the player's car in the map's world, and opens the levels of the place that he
/// taps.
/// </summary>
public unsafe class MapMainUIView : MapMainUIViewBase, ILateUpdate, IUiDoubleTouchEventHandler
{
    /// <summary>
    /// These are positions in the list of sounds on the panel, so they must match its order.
    /// </summary>
    private const int OpenedSound = 0, LockedSound = 1;

    /// <summary>The distance up to which places can be tapped, in units.</summary>
    private const float PickDistance = 1000;

    /// <summary>Where the car looks, in degrees.</summary>
    private const float CarDirection = 215;

    /// <summary>The places in which at least one easy level is unlocked.</summary>
    private readonly HashSet<int> _openSections = [];

    private ChapterSectionDBModelGen _sections = null!;
    private LevelDataManger _levels = null!;

    /// <summary>The world of the map; null if the screen is shown alone.</summary>
    private CombatWorld? _world;

    /// <summary>
    /// The sections and the car are spawned with this entity as their owner, and LateUpdate finds
    /// them among its children.
    /// </summary>
    private Entity _mainPlayer;
    private EntityQuery _bodies;
    /// <summary>
    /// Kept so that OnEnd can stop the delayed opening.
    /// </summary>
    private Coroutine? _opening;

    /// <summary>The place at which the car stands.</summary>
    private int _chosenSection;

    /// <summary>Whether the press has moved the view, so that its click doesn't count.</summary>
    private bool _isDrag;

    private bool _isLeaving;

    /// <summary>
    /// Null until the car is found among the player's children, and again after the end.
    /// </summary>
    public EntityAbbr BaseCar { get; private set; }

    /// <summary>Whether the player has closed the levels of a place to look at the map, and can go back to them.</summary>
    public bool ChapterLevelBack
    {
        get;
        set
        {
            // The button is switched together with the value, so the two can't differ.
            field = value;
            m_BackBtn.Active = value;
        }
    }

    private UiAudioUseList? Sounds => m_Panel.Transform!.GetComponent<UiAudioUseList>();

    /// <summary>A text as the parameter shows the screen without a world.</summary>
    public override object MakeExample(RunnableNode context)
    {
        CardExample.Make(context);
        return "";
    }

    public override void OnStart()
    {
        base.OnStart();
        var system = Parameter as CombatSystem;
        // Only a CombatSystem or an empty text is accepted. Null and any other text throw.
        if (system == null && Parameter is not "")
            throw new Exception("MapMainUIView None System Param");
        _sections = Context.Require<ChapterSectionDBModelGen>();
        _levels = Context.Require<LevelDataManger>();
        _isLeaving = _isDrag = false;
        ChapterLevelBack = false;
        m_GroupBtnContainer.Active = UIDefines.HasView(UIDefines.NewCardFormationPanel);
        ShowResources();
        // This must follow the assignment of the tables and precede LoadPictures, which goes
        // through the open sections.
        FindOpenSections();
        LoadPictures();
        if (system != null)
            Begin(system.World);
    }

    public override void OnEnd()
    {
        // If the wait went on, it would open the levels after this screen has ended.
        RoutineManager.Stop(ref _opening);
        // Begin allowed the camera changes only if there was a world, so this has to be tested
        // before the field is cleared.
        if (_world != null)
            CameraManager.Instance!.AllowChange = false;
        _world = null;
        _mainPlayer = Entity.Null;
        BaseCar = EntityAbbr.Null;
        ChapterLevelBack = false;
        base.OnEnd();
    }

    /// <summary>Marks the locked places and the selected one.</summary>
    public void LateUpdate()
    {
        if (_world == null || !_world.Values->Nodes.TryGet(_mainPlayer, out var player, EntityRequireLevel.NotDispose))
            return;
        // SpawnMap doesn't set BaseCar, so the search is repeated in each frame until the car is
        // there.
        if (BaseCar.IsNull)
            BaseCar = EntityNode.GetFirstFilterChild(player, CommonFilterUtil.BaseFilter);
        foreach (EntityNode* node in player->Children)
        {
            // The car is a child too, but only the entities that pass the hero filter are treated
            // as sections.
            if (!CommonFilterUtil.HeroFilter.Have(node->Classify))
                continue;
            var section = SectionOf(node);
            var status = _world.Values->Accessor.GetStatus(node);
            // The Angry status serves as the mark of a locked section. Both marks are written in
            // each frame, so a change of _chosenSection shows without further calls.
            status->Set(ActorStatusType.Angry, !_openSections.Contains(section));
            status->Set(ActorStatusType.Selected, section == _chosenSection);
        }
    }

    public void OnDoubleTouch(string key, UiDoubleTouchEventType type, DoubleTouchEventData data)
    {
        if (type == UiDoubleTouchEventType.DoubleTouchDragging)
            CameraManager.Instance!.PinchView(data.deltaDistance);
    }

    protected override void OnMainOperateAreaPointer(UiPointerEventType type, PointerEventData? data)
    {
        if (_world == null || data == null)
            return;
        switch (type)
        {
            case UiPointerEventType.Down:
                // Each press begins as a possible tap. Down and then Click picks a section, but
                // Down, Dragging and Click does not, since the flag stays set until the next Down.
                _isDrag = false;
                break;
            case UiPointerEventType.Dragging:
                _isDrag = true;
                // With two fingers the view isn't moved; OnDoubleTouch handles the pinch.
                if (Touches.Count == 1)
                    CameraManager.Instance!.MoveView(data.Delta, rangeLimit: true);
                break;
            case UiPointerEventType.Click when !_isDrag && !_isLeaving:
                PickSection(data.Position);
                break;
        }
    }

    protected override void OnGroupClick() => UIHelper.Show(Context, UIDefines.NewCardFormationPanel);

    protected override void OnCityClick()
    {
        if (_isLeaving)
            return;
        // Cleared only by OnStart. Until then, further taps on the city button or on sections do
        // nothing.
        _isLeaving = true;
        _levels.OpenCity();
    }

    /// <summary>Opens the last closed levels again, or the newest ones if no level was selected there.</summary>
    protected override void OnBackBtnClick()
    {
        // If neither the last level nor the newest one leads to a section, the tap has no effect.
        if (ChapterLevelBack && FindSection(_levels.GetLevelInfo(_levels.NowChapterLevelID) ?? _levels.GetNewerLevel()) is { } section)
            OpenLevels(section);
    }

    private void Begin(CombatWorld world)
    {
        _world = world;
        // The background would otherwise cover the world behind the screen.
        UiRoot.Instance!.SetBackgroundVisible(false);
        CombatLoading.Finish();
        CameraManager.Instance!.AllowChange = true;
        _bodies = world.EntitySystem.ActiveQueryRO<EntityClassify, MiniPhysicsBody>();
        _mainPlayer = world.GetSingleton<MainPlayerComponent>().Value;
        if (world.Values->Nodes.TryGet(_mainPlayer, out var player, EntityRequireLevel.NotDispose))
            BaseCar = EntityNode.GetFirstFilterChild(player, CommonFilterUtil.BaseFilter);
        // A car that already exists means that the map has been spawned in this world, and a
        // second run would double the sections.
        if (BaseCar.IsNull)
            SpawnMap(world);
    }

    /// <summary>Creates the places and the car, and opens the levels with which the player continues.</summary>
    private void SpawnMap(CombatWorld world)
    {
        var kinds = world.Require<ChapterLevelMapConfig>().data;
        var spawner = world.EntitySystem.Spawner;
        // One writer serves all entities. For each of them the order is Spawn, then the further
        // components, then AddSnap, which hands the finished snapshot to the spawner.
        using var writer = new EntitySnapWriter(EntitySnapWriter.IdealSize, AllocatorKind.Temporary, spawner.Serializer);
        foreach (var section in _sections.Values.Where(section => section.UseInAndroid))
        {
            Spawn(kinds.ChapterSectionEntity.GetAssetIdentity(), section.MapPos);
            // SectionOf reads this id back, so marking and tapping depend on it.
            writer.Write(new EntityCount(section.Id));
            spawner.AddSnap(writer.Snap, EntitySnapType.Create);
        }
        // Without a newest level or its section, the sections still stand on the map, but there is
        // no car, no selection and no automatic opening.
        if (FindSection(_levels.GetNewerLevel()) is not { } newest)
            return;
        Spawn(kinds.BaseCarEntity.GetAssetIdentity(), newest.MapPos);
        writer.Write(new Rotation { Value = Mathematics.FromEuler(new(0, CarDirection, 0)) });
        spawner.AddSnap(writer.Snap, EntitySnapType.Create);
        _chosenSection = newest.Id;
        _opening = RoutineManager.Instance.Start(OpenUI(newest));

        void Spawn(int kind, float3 place)
        {
            writer.Spawn(kind, spawner.TaskIdentityGetter.Get(), _mainPlayer, default);
            writer.Write(new EntityClassify(EntityCamp.CampA));
            writer.Write(new Translation { Value = place });
        }
    }

    private IEnumerator OpenUI(ChapterSectionEntityGen section)
    {
        // Begin has just called CombatLoading.Finish, so the levels wait for the loading screen's
        // closing time.
        yield return new WaitForSeconds(CombatLoading.CloseTime);
        OpenLevels(section);
    }

    /// <summary>Opens the screen with the levels of a place. The breach has a screen of its own.</summary>
    private void OpenLevels(ChapterSectionEntityGen section)
    {
        // One rogue level in the section is enough to choose the Rogue screen, which gets no
        // section as its parameter.
        if (_levels.SelectRogueLevels().Exists(level => FindSection(level) == section))
            UIHelper.Show(Context, UIDefines.Rogue);
        else
            UIHelper.Show(Context, UIDefines.ChapterLevelMapPanel, section);
    }

    private void PickSection(float2 point)
    {
        var nodes = _world!.Values->Nodes;
        var ray = CameraManager.Instance!.Camera.RayThrough(point);
        // The filter limits hits to the sections, so a tap can't pick the car.
        var filter = EntityFilterCombination.CreateByClassifyFilter(CommonFilterUtil.HeroFilter);
        var hit = _world.GetEcsSystem<TargetSelectionSystem>()!
            .SelectSync(_bodies, ray, filter, PickDistance, nodes[_mainPlayer], selectIfHit: false).Result.Entity;
        // A tap that hits nothing, or an entity whose id has no row, is ignored without a sound.
        if (!nodes.TryGet(hit, out var node, EntityRequireLevel.NotDispose) || _sections.GetData(SectionOf(node)) is not { } section)
            return;
        // The locked case returns before anything is changed, so the car, the selection and the
        // way back stay as they were.
        if (!_openSections.Contains(section.Id))
        {
            Sounds?.PlayAudio(LockedSound);
            Context.Require<CommonTipManger>().ShowTip(TipIds.SectionLocked, [NameLevelBefore(section.Id)]);
            return;
        }
        Sounds?.PlayAudio(OpenedSound);
        ChapterLevelBack = false;
        _chosenSection = section.Id;
        OpenLevels(section);
        // The car is set directly on the section's position, without driving there. If it isn't
        // found, the levels open all the same.
        if (nodes.TryGet(BaseCar, out var car, EntityRequireLevel.NotDispose))
            _world.Values->Accessor.Get<Translation>(car, safety: true)->Value = section.MapPos;
    }

    /// <summary>The name of the level that opens a place.</summary>
    private string NameLevelBefore(int section)
    {
        // Takes the first easy level of the section, so the section must have one. The level in
        // front of it is the one to be passed; if there is none, the name is empty.
        var first = _levels.SelectChapterSectionLevel(section, null)[(int)LevelDifficulty.Easy][0];
        return Context.Require<ChapterSectionLevelDBModelGen>().GetFrontLevel(first.Key)?.Name ?? "";
    }

    private int SectionOf(EntityNode* node) => _world!.Values->Accessor.Get<EntityCount>(node, safety: true)->Value;

    /// <summary>
    /// A level without a configuration is looked up as section 0.
    /// </summary>
    private ChapterSectionEntityGen? FindSection(LevelInfo? level) =>
        level == null ? null : _sections.GetData(_levels.GetChapterSectionLevelConfigInfo(level.Key)?.ChapterId ?? 0);

    private void FindOpenSections()
    {
        _openSections.Clear();
        Dictionary<int, List<LevelInfo>> levels = [];
        foreach (var section in _sections.Values)
        {
            _levels.SelectChapterSectionLevel(section.Id, levels);
            // Only the easy levels count. A section without an easy list gives null, which isn't
            // equal to true, so it stays closed.
            if (levels.GetValueOrDefault((int)LevelDifficulty.Easy)?.Exists(level => level.IsUnlock) == true)
                _openSections.Add(section.Id);
        }
    }

    /// <summary>Loads the pictures of all open places, so that these don't stand on bare ground when they are opened.</summary>
    private void LoadPictures()
    {
        var center = Context.Require<ResourcesCenter>();
        foreach (var id in _openSections)
        {
            var picture = center.GetResAsync<Sprite>(_sections.GetData(id)!.MiniMapHeightPicAssset.AssetGuid());
            // The picture is given back as soon as it has arrived, since nothing here displays it.
            picture.On(_ => center.RecycleRes(picture.GetResult()));
        }
    }

    private void ShowResources()
    {
        var items = Context.Require<ItemDataManager>();
        m_Coin.Text = StockText.OfMoney(items.GetItemNum(ItemIds.Coin));
        m_Diamond.Text = StockText.OfMoney(items.GetItemNum(ItemIds.Diamond));
        m_Energy.Text = StockText.Of(items, ItemIds.Energy);
        m_SteelProducts.Text = StockText.Of(items, ItemIds.Steel);
        m_Stone.Text = StockText.Of(items, ItemIds.Stone);
        m_GoldEnergy.Text = StockText.Of(items, ItemIds.GoldEnergy);
    }
}
