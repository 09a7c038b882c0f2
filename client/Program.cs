using Engine.Window;

const string Title = "钢石之城";

try
{
    using var window = new GameWindow(Title, 1280, 720);
    using var splash = new Splash(window, Title);
    while (window.WaitForEvents())
        splash.Draw();
    return 0;
}
catch (PlatformException missing)
{
    Console.Error.WriteLine(missing.Message);
    return 1;
}
