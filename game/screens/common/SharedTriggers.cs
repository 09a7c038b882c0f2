using Engine.Motion;
using Framework.Ui;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>Animates many items of a screen together. Each item listens to the triggers that are broadcast on two channels.</summary>
internal sealed class SharedTriggers(string resetChannel, string setChannel)
{
    private Animator? _animator;

    public void Begin(IUiRect thing)
    {
        _animator = thing.Transform!.GetComponent<Animator>();
        UIEventSystemExtend.AddListener<int>(resetChannel, ResetAllTrigger);
        UIEventSystemExtend.AddListener<int>(setChannel, SetAnimator);
    }

    public void End()
    {
        UIEventSystemExtend.RemoveListener<int>(resetChannel, ResetAllTrigger);
        UIEventSystemExtend.RemoveListener<int>(setChannel, SetAnimator);
    }

    private void ResetAllTrigger(int trigger) => _animator?.ResetTrigger(trigger);

    private void SetAnimator(int trigger) => _animator?.SetTrigger(trigger);
}
