using Engine.Entities;
using Engine.Memory;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>
/// Compiles skills and the conditions of launching them into the store of their world. Each is compiled once, when the first kind that
/// has it is made.
/// </summary>
public static unsafe class SkillCompiler
{
    /// <summary>The same routine always gives the same template; an equal one gives another.</summary>
    public static SkillTemplate GetTemplate(this SkillTemplateManager skills, Routine? routine, in SystemState world)
    {
        if (routine == null)
            throw new Exception("info is Null");
        var key = ObjectNumbers.Of(routine);
        if (skills._idIndex.TryGetValue(key, out var index))
            return skills[index];

        var first = skills.Actions.Count;
        try
        {
            var values = WorldValues.Of(world);
            var template = new SkillTemplate
            {
                Id = routine.Key,
                Index = skills._templates.Count,
                Static = routine.Compile(skills.Actions, values->Tick, values->RuntimeType),
            };
            skills._templates.Add(template);
            skills._idIndex.Add(key, template.Index);
            return template;
        }
        catch
        {
            // A kind that can't be made is tried again whenever somebody asks for it.
            skills.Actions.Count = first;
            throw;
        }
    }

    /// <summary>The slots of the conditions; none where there are no conditions. Records with the same number share them.</summary>
    public static IndexScope GetConditionIndexScope(this SkillTemplateManager skills, LauncherConditionData? data, in SystemState world)
    {
        if (data?.Action?.Actions is not { Count: > 0 } actions)
            return default;
        var key = data.Key != 0 ? data.Key : ObjectNumbers.Of(data);
        if (skills._conditionsMap.TryGetValue(key, out var compiled))
            return compiled;

        var first = skills.Actions.Count;
        try
        {
            var values = WorldValues.Of(world);
            foreach (var action in actions)
            {
                if (action.Enabled)
                    NativeActionHelper.Append(skills.Actions, NativeActionHelper.ToNative(action), values->Tick, values->RuntimeType);
            }
            compiled = new(first, skills.Actions.Count - first);
            skills._conditionsMap.Add(key, compiled);
            return compiled;
        }
        catch
        {
            skills.Actions.Count = first;
            throw;
        }
    }
}
