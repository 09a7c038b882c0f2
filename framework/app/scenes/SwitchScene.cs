using Framework.Ai;

namespace Framework.App;

/// <summary>Lets a story lead to another scene. It doesn't wait for that.</summary>
public class SwitchScene : MonoBehaviorNode
{
    public SharedString SceneName = new();

    public override TaskReturn OnUpdate()
    {
        SceneManager.Instance!.RunAsync(SceneName.Value);
        return TaskReturn.Success;
    }
}
