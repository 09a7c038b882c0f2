/*
 * Gathers what entity kinds show through body events, states and skills, and tests each step on
 * the model of whoever would have to show it. FindProblems first sets the content, configs and
 * actions, then collects fighters and skills, and only then checks the kinds. CheckKind passes
 * steps to CheckStep, directly or by way of CheckState and CheckSkill, and FindProblem decides
 * whether a model has the clip, point or joint. Problems gather in one dictionary and are turned
 * into messages at the end.
 */
using Engine.Content;
using Engine.Objects;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.Presentation;
using Framework.World;

namespace Tools;

/// <summary>
/// Whoever is to show something has a model that can: with a clip for each trigger, a point for each effect, and a joint if he aims. What
/// is shown on those whom a skill finds fits everybody on the other side.
/// </summary>
public sealed class ShownSteps : IContentCheck
{
    /// <summary>
    /// One instance of each model, shared by all kinds that have it, and destroyed after the last
    /// check.
    /// </summary>
    private readonly Dictionary<AssetSource, AppearanceAsset> _looks = [];
    /// <summary>
    /// Kinds with a role number and a model. They stand in where it isn't known who will show a
    /// step.
    /// </summary>
    private readonly List<EntityData> _fighters = [];

    /// <summary>The skills that belong to somebody from the start.</summary>
    private readonly HashSet<EntityData> _skills = [];

    /// <summary>What is wrong with a step, for the first who can't show it.</summary>
    private readonly Dictionary<object, string> _problems = new(ReferenceEqualityComparer.Instance);
    private ContentFolder _content = null!;
    private CalledActions _actions = null!;

    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        _content = content;
        using var configs = new LoadedConfigs(content);
        _actions = new(content);
        var kinds = content.Records.Select(one => one.Record).OfType<EntityData>().ToList();
        _fighters.AddRange(kinds.Where(kind => kind.Read<CombatRoleNumberWrapper>() != null && FindModel(kind) != null));
        _skills.UnionWith(kinds.SelectMany(FindSkills));
        // Runs after both collections are complete, because CheckState and FindShowing judge by
        // all fighters and skills.
        kinds.ForEach(CheckKind);
        foreach (var look in _looks.Values)
            Lifetime.DestroyNow(look.GameObject);
        // Steps with the same text are reported once, at the place of the first.
        return _problems.DistinctBy(problem => problem.Value).Select(problem => _actions.PlaceOf(problem.Key).Error(problem.Value).Message);
    }

    /// <summary>
    /// A kind is also checked as a skill without a master, and its own skills are then checked with
    /// it as the master. FindShowing divides the work between these two calls.
    /// </summary>
    private void CheckKind(EntityData kind)
    {
        var happenings = kind.Read<CommonBodyWrapper>()?.data.GetComponent<BodyPresentationWrapper>();
        foreach (var step in FindSteps<EventRpData, EntityEventType>(happenings?.EventRpAsset)
            .Concat(FindSteps<StatusRpData, ActorStatusType>(happenings?.StatusRpAsset)))
            CheckStep(kind, step, FindMount(step));
        CheckState(kind);
        CheckSkill(kind, null);
        foreach (var skill in FindSkills(kind))
            CheckSkill(skill, kind);
    }

    /// <summary>Looks at what a state shows on its bearer. Who that will be isn't known, but one side has to be able to show it.</summary>
    private void CheckState(EntityData state)
    {
        var attached = state.Read<AccessoryAttachmentWrapper>()?.data.OfType<AccessoryPresentationAttachmentWrapper>() ?? [];
        foreach (var step in attached.SelectMany(shown => shown.Actions))
        {
            // For each side this gives the first fighter who can't show the step, or null if all
            // of that side can. With one unable monster and only able players it is [monster,
            // null], and the step passes.
            var unable = _fighters.ToLookup(IsEnemy, fighter => FindProblem(fighter, step, FindMount(step)) == null ? null : fighter)
                .Select(side => side.OfType<EntityData>().FirstOrDefault()).ToList();
            // If every side has somebody who can't, the first of them is named. Without fighters
            // there are no sides, and nothing is reported.
            if (unable.Count > 0 && !unable.Contains(null))
                CheckStep(unable[0]!, step, FindMount(step));
        }
    }

    /// <summary>
    /// Steps that aren't effects get ROOT, which FindProblem takes as asking for no particular
    /// point.
    /// </summary>
    private static DummyId FindMount(object step) => (step as RpEffect)?.Info.Mount ?? DummyId.ROOT;

    internal static IEnumerable<EntityData> FindSkills(EntityData kind) => kind.Children.Cast<EntitySubData>().Concat(kind.NestedChildren)
        .Select(child => ConfigsManager.Instance.Read<EntityData>(child.Id)).OfType<EntityData>();

    private static IEnumerable<IRpAction> FindSteps<TData, T>(AssetReference? happenings)
        where TData : IndexRpData<T> where T : struct, Enum =>
        (ConfigsManager.Instance.Read<TData>(happenings.GetAssetIdentity())?.Events ?? [])
            .SelectMany(happening => ConfigsManager.Instance.Read<PresentationData>(happening.Asset.GetAssetIdentity())?.Actions ?? []);

    /// <summary>Looks at what a skill shows on itself and on whom it finds, or on the master who has it among his children.</summary>
    private void CheckSkill(EntityData skill, EntityData? master)
    {
        // A routine held by the skill itself comes before one that it refers to.
        var routine = skill.Read<LauncherWrapper>()?.data
            ?? ConfigsManager.Instance.Read<Routine>(skill.Read<LauncherRefWrapper>()?.Asset.GetAssetIdentity() ?? 0);
        foreach (var track in routine?.Action.Actions?.OfType<NativeActionSequence>() ?? [])
        {
            foreach (var (step, on, point) in _actions.In(track).SelectMany(FindShown))
            {
                foreach (var kind in FindShowing(on, track, skill, master))
                    CheckStep(kind, step, point);
            }
        }
    }

    /// <summary>What an action shows, on whom, and at which point of his model.</summary>
    private static IEnumerable<(object Step, VariableEntitySelector On, DummyId Point)> FindShown(object record)
    {
        // Both kinds of presentation are brought into one shape; other records leave nulls and
        // yield nothing from it.
        var (step, on, target) = record switch
        {
            SkillPresentationInstant shown => (shown.Action, shown.Entity, shown.Target),
            SkillPresentationInterval shown => (shown.Action, shown.Entity, shown.Target),
            _ => (null, null, null),
        };
        if (step != null)
            yield return (step, on!, FindMount(step));
        // A linked effect needs two points: its mount on the entity, and its link on the target.
        // It is therefore yielded twice.
        if (step is RpPlayFXLinked linked)
            yield return (step, target!, linked.Link);
        if (record is SkillRotateAction { Type: RotateActionType.Head } turn)
            yield return (turn, turn.Entity, DummyId.ROOT);
    }

    /// <summary>
    /// Finds who has to show a step. "My" means whoever the track runs on, so then Apply2 and the
    /// relation of the track decide as well.
    /// </summary>
    private IEnumerable<EntityData> FindShowing(VariableEntitySelector on, NativeActionSequence track, EntityData skill, EntityData? master)
    {
        var isTrack = on.Value == TrackTargetType.My;
        var isMaster = on.Value == TrackTargetType.Master || (isTrack && track.Apply2 == NativeTrackBelongType.Master);
        var isFound = on.Scope != default || (isTrack && track.Apply2 == NativeTrackBelongType.Target);
        // With any other relation it isn't known who is meant, so nobody is checked.
        if (on.Relation != EntityRelation.Self || (isTrack && track.Relation != EntityRelation.Self))
            return [];
        // A skill that belongs to somebody is left to the call with its master, who tells which
        // side is found. One without an owner could find anybody, so all fighters have to fit.
        if (isFound && master == null)
            return _skills.Contains(skill) ? [] : _fighters;
        // If the master is a boss, these are the fighters who are no enemies.
        if (isFound)
            return _fighters.Where(fighter => IsEnemy(fighter) != IsEnemy(master!));
        // A step on the master counts only in the call with a master, and a step on the skill
        // itself only in the call without. For a step on the master, the call without one compares
        // true with false and gives nobody, so no step is put on the wrong model.
        return isMaster == (master != null) ? [master ?? skill] : [];
    }

    /// <summary>
    /// A kind without static data or without a character type counts as no enemy.
    /// </summary>
    private static bool IsEnemy(EntityData kind) => kind.Read<EntityStaticWrapper>()?.Classifies.OfType<CharacterTypeSegment>()
        .Any(type => type.Value is CharacterType.Monster or CharacterType.Elite or CharacterType.Boss or CharacterType.Vehicle) == true;

    private void CheckStep(EntityData kind, object step, DummyId point)
    {
        // TryAdd keeps the first problem of a step, even if other kinds fail on it too.
        if (FindProblem(kind, step, point) is { } problem)
            _problems.TryAdd(step, $"{kind.Name} ({FindModel(kind)?.Address}) {problem}");
    }

    /// <summary>
    /// Returns null if the kind can show the step, otherwise the end of a sentence that begins with
    /// its name. Joint, point and clip are tested in this order, and the first lack is told.
    /// </summary>
    private string? FindProblem(EntityData kind, object step, DummyId point)
    {
        var model = FindModel(kind);
        if (model == null)
            return "has no model to show this on";
        // Others tell of a body that is no model.
        if (model.Asset is not GameObject template)
            return null;
        // Points and clips are read from a living instance, which is made when a model is first
        // needed.
        if (!_looks.TryGetValue(model, out var look))
            _looks.Add(model, look = AppearanceAsset.Make(Lifetime.Instantiate(template)));
        var points = look.dummys as Dummies;
        var clips = look._skinningAnimator?.Controller?.States.Select(state => state.Key).Where(clip => clip.Length > 0).ToList() ?? [];
        // The trigger "Attack_Stop" asks for the clip "Attack", since the ending is cut off before
        // the search.
        var lack = step is SkillRotateAction && points?.RotationAxises is not { Length: > 0 } ? "aims, but has no part ROTATION"
            : point != DummyId.ROOT && !Has(point)
                ? $"has no point {point}, but {Join(Enum.GetValues<DummyId>().Where(id => id < DummyId.MAX && Has(id)))}"
            : step is RpAnimator animator && !clips.Contains(animator.trigger.Replace("_Stop", "", StringComparison.Ordinal))
                ? $"has no clip {animator.trigger}, but {Join(clips)}"
            : null;
        // On a model without clips, any lack is told as the missing clips. If the step lacks
        // nothing, such a model passes.
        return lack != null && clips.Count == 0 ? "has a model without clips, which can't show anything" : lack;

        // A model without Dummies has no points at all, so each point other than ROOT is missing.
        bool Has(DummyId id) => points?.GetTransform(id) != null;

        static string Join<T>(IEnumerable<T> names) => string.Join(", ", names);
    }

    private AssetSource? FindModel(EntityData kind) => _content.Find(EntityDataUtility.TryGetAppearance(kind)?.Asset.Guid ?? "");
}
