using Engine.Content;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.App;

/// <summary>A function that a story calls to do or to ask something.</summary>
public delegate bool StoryInvokeFunction();

[Authored]
public class StoryDescription
{
    public string Name = "";
    public string Description = "";
}

/// <summary>Steps that play over time: screens, cameras, waits.</summary>
public class Story : CommonAction<StoryDescription>;

public class StoryAsset : CommonActionAsset<Story>
{
    public string? AssetName => data?.Extra?.Name;
}

public class StoryAssetReference(string guid = "") : ConfigAssetReference<StoryAsset>(guid);

public class StoryInstance : CommonActionInstance
{
    internal void SetScene(SceneNode scene) => Context.Input.Write(StoryInputDefine.Scene.Index, scene);
}

public static class StoryInputDefine
{
    /// <summary>The scene that a story's steps act in.</summary>
    public static readonly VariableInfoObject<SceneNode> Scene = new() { Scope = RoutineScope.RoutineInput, Index = 0 };
}
