/*
 * Draws two screens from markup in a fixed folder and saves them as pictures there for someone to
 * look at. Nothing is compared, so a test fails only when something throws, for example when its
 * markup file is absent.
 */
using Engine.Input;
using Engine.Canvas;

namespace Gallery.Tests.Canvas;

public class KitTests
{
    [Fact]
    public void Controls()
    {
        using var gallery = new ScreenGallery();
        var view = gallery.Show(File.ReadAllText("/tmp/canvas-lab/kit.xml"));
        gallery.Run(2);
        ulong finger = 1;
        var buttons = new List<ButtonBase>();
        view.GetComponentsInChildren(buttons);
        foreach (var b in buttons)
            if (b.Name == "down")
                InputQueue.PutFinger(finger++, ScreenSpace.ToScreen(b.RectTransform, b.RectTransform.Rect.Center));
        gallery.Run(2);
        ((InputField)view.Transform.Find("focus")!.GameObject.GetComponent<InputField>()!).Focus();
        view.Transform.Find("list")!.GameObject.GetComponent<Dropdown>()!.Open();
        gallery.Run(1);
        // Saved before the fingers are lifted, so the "down" buttons are still held in the
        // picture.
        Gallery.Look().Save("/tmp/canvas-lab/kit.png");
        for (; finger > 0; finger--) InputQueue.LiftFinger(finger);
        gallery.Run(2);
    }

    [Fact]
    public void Drafts()
    {
        using var gallery = new ScreenGallery();
        gallery.Show(File.ReadAllText("/tmp/canvas-lab/kit2.xml"));
        gallery.Run(4);
        Gallery.Look().Save("/tmp/canvas-lab/kit2.png");
    }
}
