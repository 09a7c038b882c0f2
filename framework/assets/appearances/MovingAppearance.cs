/*
 * Completes a template that has a MovingModel, before its appearance collects the parts. Complete
 * first finds or makes the mounting points, then the controller of the Animator, which moves
 * single copies, and last the SkinningAnimator, which moves crowds. Both controllers are built
 * from the same baked clips and share the names of triggers and the fades, so a rule about a clip
 * usually has to be changed in MakeStates and in MakeController. What the template has already is
 * kept, so completing it again adds nothing twice.
 */
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

/// <summary>
/// Gives a model that has clips what an appearance needs besides: when which clip plays, for its copies and for crowds, and the points on
/// which other things are mounted. States and triggers have the names of the clips with a large first letter.
/// </summary>
internal static class MovingAppearance
{
    private const string Idle = "idle", Walk = "walk", Attack = "attack",
        Skill = "skill", Hurt = "hurt", Death = "death", Talk = "talk", Place = "place", Alarm = "alarm";
    private const string Moving = "Moving";

    /// <summary>The trigger with which screens let a model come in, as it does on the map.</summary>
    private const string Show = "Show";

    /// <summary>The clip of units that hold their aim: they stand as they were made.</summary>
    private const string Rest = "rest";

    /// <summary>
    /// Used for clips that have no entry in Fades.
    /// </summary>
    private const float UsualFade = 0.1f;

    /// <summary>Seconds in which the pose before goes over into these clips.</summary>
    private static readonly Dictionary<string, float> Fades = new(StringComparer.Ordinal)
    {
        [Idle] = 0.15f,
        [Walk] = 0.12f,
        [Attack] = 0.05f,
        [Skill] = 0.05f,
        [Hurt] = 0,
        [Death] = 0,
        [Place] = 0,
        ["upgrade"] = 0,
        ["ready"] = 0,
        ["rise"] = 0,
        ["work"] = 0.3f,
        [Alarm] = 0.3f,
        [Talk] = 0.2f,
        ["victory"] = 0.2f,
    };

    public static void Complete(GameObject template, MovingModel model)
    {
        // The model has to be baked: all that follows reads its clips.
        var baked = model.Baked!;
        var parts = new List<Transform>();
        template.GetComponentsInChildren(parts, includeInactive: true);
        // Parts on the default layer move to the one for dynamic casters; those that were put on
        // another layer stay there.
        foreach (var part in parts)
            part.GameObject.Layer = part.GameObject.Layer == Layers.Default ? Layers.Find("DynamicCaster") : part.GameObject.Layer;
        // The points come before the states, because their rotation axes decide whether the unit
        // can aim.
        var dummies = template.GetComponent<Dummies>() ?? AddPoints(template);
        (template.GetComponent<Animator>() ?? template.AddComponent<Animator>()).Controller ??= MakeController(baked);
        if (template.GetComponent<SkinningAnimator>() != null)
            return;
        var crowd = template.AddComponent<SkinningAnimator>();
        crowd.FrameCount = baked.FrameCount;
        // The resting pose is a clip of a single frame, added to the baked ones for crowds alone.
        crowd.Clips = [.. baked.Clips.Select(clip => MakeClip(clip.Name, clip)), new() { Name = Rest, Count = 1, FrameStep = 1 }];
        // A unit without a skill of its own shows its attack.
        if (Find(baked, Skill) == null && Find(baked, Attack) is { } attack)
            crowd.Clips = [.. crowd.Clips, MakeClip(Skill, attack)];
        // The states are made from the extended list. A model with idle, walk and attack arrives
        // here with idle, walk, attack, rest and skill, and so gets a Skill state that plays the
        // frames of its attack.
        crowd.Controller = MakeStates(crowd.Clips, dummies.RotationAxises.Length > 0);
    }

    private static BakedClip? Find(BakedModel model, string name) => model.Clips.FirstOrDefault(clip => clip.Name == name);

    /// <summary>
    /// The name is passed separately so that the frames of one clip can also be listed under
    /// another name.
    /// </summary>
    private static SkinningAnimationClip MakeClip(string name, BakedClip clip) => new()
    {
        Name = name,
        Index = clip.First,
        Count = clip.Count,
        FrameStep = clip.SecondsPerFrame,
        Loops = clip.Animation.Loops,
        Stride = clip.Animation.Stride,
        Steps = clip.Animation.Steps,
    };

    /// <summary>
    /// Makes "talk" into "Talk", whatever the culture of the machine. An empty name would throw.
    /// </summary>
    private static string ToTrigger(string clip) => char.ToUpperInvariant(clip[0]) + clip[1..];

    /// <summary>Whether a clip goes on until the state changes. Speaking is played once for each line.</summary>
    private static bool IsLasting(string clip, bool loops) => loops && clip != Talk;

    private static SkinningAnimatorController MakeStates(SkinningAnimationClip[] clips, bool aims)
    {
        // Walking and idling depend on what the unit does and have no key. Idle has no condition
        // either, so nothing has to be true for it.
        var states = new SkinningAnimatorStateList
        {
            new() { Type = SkinningAnimatorStateType.Loop, Animation = Walk,
                Fade = Fades[Walk], Condition = When(SkinningAnimatorStateCondition.Moving) },
            new() { Type = SkinningAnimatorStateType.Loop, Animation = Idle, Fade = Fades[Idle], Priority = 2 },
        };
        // Rest has no entry in Fades, so the fade of idle is used. Indexing with its own name
        // would throw.
        if (aims)
            states.Add(new()
            {
                Type = SkinningAnimatorStateType.Loop,
                Animation = Rest,
                Fade = Fades[Idle],
                Priority = 1,
                Condition = When(SkinningAnimatorStateCondition.Fighting),
            });
        foreach (var clip in clips)
        {
            // These three have been dealt with above and must not get a trigger as well.
            if (clip.Name is Idle or Walk or Rest)
                continue;
            // A looping "work" becomes a Loop with a StopEvent under the key "Work" and fades in
            // 0.3 seconds. "attack" without a loop is played Once and fades in 0.05. "death" stops
            // at its last frame even if its clip loops.
            var lasts = IsLasting(clip.Name, clip.Loops);
            states.Add(new()
            {
                Key = ToTrigger(clip.Name),
                Animation = clip.Name,
                Fade = Fades.GetValueOrDefault(clip.Name, UsualFade),
                Type = clip.Name == Death ? SkinningAnimatorStateType.StopLast
                    : lasts ? SkinningAnimatorStateType.Loop
                    : SkinningAnimatorStateType.Once,
                StopEvent = lasts,
                Yields = clip.Name is Hurt or Alarm,
            });
        }
        return new() { States = states };

        static FlagsCondition<SkinningAnimatorStateCondition> When(SkinningAnimatorStateCondition status) =>
            new() { Type = FlagsConditionType.HasAny, Value = status };
    }

    private static AnimatorController MakeController(BakedModel model)
    {
        var parameters = new List<AnimatorParameter> { new() { Name = Moving } };
        var (states, fromAny) = (new List<AnimatorState>(), new List<AnimatorTransition>());
        var (idle, walk) = (ToTrigger(Idle), ToTrigger(Walk));
        // Transitions that leave idle and walk but no other state. Being hurt is put here, so that
        // it doesn't break off an attack, while the other triggers work from any state.
        var basic = new List<AnimatorTransition>();
        foreach (var clip in model.Clips)
        {
            if (clip.Name is Idle or Walk)
                continue;
            var name = ToTrigger(clip.Name);
            parameters.Add(new() { Name = name, Type = AnimatorParameterType.Trigger });
            (clip.Name == Hurt ? basic : fromAny).Add(GoTo(name, clip.Name, new AnimatorCondition { Parameter = name }));
            // Two triggers lead to the same state: its own and the one for screens.
            if (clip.Name == Place)
            {
                parameters.Add(new() { Name = Show, Type = AnimatorParameterType.Trigger });
                fromAny.Add(GoTo(name, clip.Name, new AnimatorCondition { Parameter = Show }));
            }
            // The way back to idle. A looping "work" leaves when "Work_Stop" is triggered; a clip
            // that is played once leaves at its end.
            var back = GoTo(idle, Idle);
            if (IsLasting(clip.Name, clip.Animation.Loops))
            {
                parameters.Add(new() { Name = name + "_Stop", Type = AnimatorParameterType.Trigger });
                back.Conditions = [new() { Parameter = name + "_Stop" }];
            }
            else
                back.AtEnd = true;
            // Death gets no way back, so the model stays dead.
            states.Add(new() { Name = name, Clip = clip.Animation, Transitions = clip.Name == Death ? [] : [back] });
        }
        // This has to follow the loop, since basic is copied as it is now. The idle state exists
        // even without a clip, because the other states return to it. The transition to walk is
        // left out where there is no such state.
        states.Insert(0, new()
        {
            Name = idle,
            Clip = Find(model, Idle)?.Animation,
            Transitions = [.. basic, .. Find(model, Walk) == null
                ? Array.Empty<AnimatorTransition>()
                : [GoTo(walk, Walk, new AnimatorCondition { Parameter = Moving })]],
        });
        if (Find(model, Walk) is { } walking)
        {
            var stop = GoTo(idle, Idle, new AnimatorCondition { Parameter = Moving, Test = AnimatorTest.IsNotSet });
            states.Add(new() { Name = walk, Clip = walking.Animation, Transitions = [.. basic, stop] });
        }
        return new() { Name = model.Name, Parameters = [.. parameters], States = [.. states], FromAnyState = [.. fromAny] };
    }

    /// <summary>
    /// The fade is that of the clip that begins. It is looked up by the clip's name, not the
    /// state's: "Idle" with a large letter would miss the entry and get 0.1 instead of 0.15.
    /// </summary>
    private static AnimatorTransition GoTo(string state, string clip, params AnimatorCondition[] conditions) =>
        new() { To = state, Fade = Fades.GetValueOrDefault(clip, UsualFade), Conditions = conditions };

    /// <summary>Finds the model's points: parts with the names of points, or else the places where figures usually have them.</summary>
    private static Dummies AddPoints(GameObject template)
    {
        // The parts are listed before any point is made, so the searches by name below find the
        // model's own parts and never a point that was added here.
        var parts = new List<Transform>();
        template.GetComponentsInChildren(parts, includeInactive: true);
        var points = template.AddComponent<Dummies>();
        points.SetDummy(DummyId.ROOT, template.Transform);
        points.SetDummy(DummyId.TOP, Point(template.Transform, DummyId.TOP, (min, max) => new(0, max.Y, 0)));
        // Machines without a body are struck in their middle.
        Set(DummyId.CHEST, Find("body") ?? template.Transform, 0.6f);
        // The number is the height within the part's box, from 0 at the bottom to 1 at the top. A
        // head that reaches from 1.0 to 1.4 gets its point at 1.2. A part that is missing leaves
        // its point unset.
        Set(DummyId.HEAD, Find("head"), 0.5f);
        Set(DummyId.HAND_L, Find("arm_left"), 0.1f);
        Set(DummyId.HAND_R, Find("arm_right"), 0.1f);
        Set(DummyId.FOOT_L, Find("leg_left"), 0);
        Set(DummyId.FOOT_R, Find("leg_right"), 0);
        // This comes last so that a part which bears the name of a point replaces the place that
        // was worked out.
        for (var id = DummyId.TOP; id < DummyId.MAX; id++)
        {
            if (Find($"{id}") is { } own)
                points.SetDummy(id, own);
        }
        points.RotationAxises = [.. parts.Where(part => Dummies.GetAxis(part.Name) != 0)
            .Select(part => new RotationAxis { Joint = part, SyncAxis = Dummies.GetAxis(part.Name) })];
        return points;

        Transform? Find(string name) => parts.Find(part => part.Name == name);

        void Set(DummyId id, Transform? part, float height)
        {
            if (part != null)
                points.SetDummy(id,
                    Point(part, id, (min, max) => new((min.X + max.X) / 2, Mathematics.Lerp(min.Y, max.Y, height), (min.Z + max.Z) / 2)));
        }
    }

    /// <summary>Makes a point in the box that a part takes, or the whole model.</summary>
    private static Transform Point(Transform part, DummyId id, Func<float3, float3, float3> place)
    {
        // The box starts inside out, so that the first corner sets both ends.
        float3 min = new(float.MaxValue), max = new(float.MinValue);
        var renderers = new List<MeshRenderer>();
        // A part with a mesh of its own is measured by that alone. Otherwise the meshes below it
        // count, inactive ones too.
        if (part.GetComponent<MeshRenderer>() is { } own)
            renderers.Add(own);
        else
            part.GameObject.GetComponentsInChildren(renderers, includeInactive: true);
        foreach (var renderer in renderers)
        {
            // Leads from the renderer's space by way of the world into that of the part, so that
            // the box fits the local position set below, wherever the template stands.
            var way = part.WorldToLocal * renderer.Transform.LocalToWorld;
            foreach (var corner in renderer.Mesh!.Positions)
            {
                min = float3.Min(min, way.Point(corner));
                max = float3.Max(max, way.Point(corner));
            }
        }
        var point = new GameObject(id.ToString(), part.GameObject).Transform;
        // Without a renderer the box is still inside out and of no use, so the point lies at the
        // part's origin.
        point.LocalPosition = renderers.Count > 0 ? place(min, max) : default;
        return point;
    }
}
