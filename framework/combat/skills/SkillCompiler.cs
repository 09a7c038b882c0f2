using Engine.Entities;
using Engine.Memory;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>
/// Compiles skills and their conditions into the world's store. Each is compiled once, when the template of the first kind that uses it is
/// built.
/// </summary>
public static unsafe class SkillCompiler
{
    /// <summary>
    /// The compiled skill of a routine. The same object always gives the same skill, but an equal copy gives another one.
    /// </summary>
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
            // The slots are released, because the template is tried again at each request.
            skills.Actions.Count = first;
            throw;
        }
    }

    /// <summary>The slots of the compiled conditions; empty if there are none. Records with the same key share them.</summary>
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
