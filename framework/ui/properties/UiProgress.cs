/*
 * Shows one progress value on a slider, an image's fill, a process bar or an alpha, where a button
 * hands Support, Read and Write on to its target graphic.
 */
using System.Diagnostics.CodeAnalysis;
using Engine.Canvas;
using Framework.Ui;
using Orvek.UIControls;

namespace Orvek.Canvas;

public class UiProgress : UiValueProperty<float>, IUiProgress
{
    public virtual float Progress { get => Value; set => Value = value; }

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) =>
        control is Image or Slider or UiProcess or UiAlpha || control is Button { TargetGraphic: { } face } && Support(face);

    /// <summary>
    /// A slider with an empty range fails the guard and reads as 0, which avoids a division by
    /// zero.
    /// </summary>
    protected override float Read(UiBehaviour control) => control switch
    {
        Slider slider when slider.MaxValue > slider.MinValue => (slider.Value - slider.MinValue) / (slider.MaxValue - slider.MinValue),
        UiProcess bar => bar.Process,
        Image image => image.FillAmount,
        UiAlpha alpha => alpha.Alpha,
        Button { TargetGraphic: { } face } => Read(face),
        _ => 0,
    };

    protected override void Write(UiBehaviour control, float value)
    {
        switch (control)
        {
            case Slider slider:
                // The inverse of Read: on a slider from 10 to 50, 0.25 gives 10 + 40 * 0.25 = 20,
                // which reads back as (20 - 10) / 40 = 0.25.
                slider.Value = slider.MinValue + (slider.MaxValue - slider.MinValue) * value;
                break;
            case UiProcess bar:
                bar.Process = value;
                break;
            case Image image:
                image.FillAmount = value;
                break;
            case UiAlpha alpha:
                alpha.Alpha = value;
                break;
            case Button { TargetGraphic: { } face }:
                Write(face, value);
                break;
        }
    }
}
