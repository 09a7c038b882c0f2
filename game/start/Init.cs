/*
 * Runs when the assembly is loaded and sets up what later scenes share. Metadata for the stored
 * images is loaded first, within the call itself. The two templates are then requested, and their
 * objects arrive later, so nothing may count on them when LoadScene returns.
 */
using Engine.Machine;
using Engine.Objects;
using Framework.App;
using Framework.Assets;
using Framework.Base;

namespace Game.Start;

/// <summary>The entry point of the game after its assembly was loaded.</summary>
public static class Init
{
    [InitializeOnAssemblyLoad(0)]
    internal static void LoadScene()
    {
        ConsoleLog.Message("LoadMetadataForAOTAssembly");
        LoadMetadataForAOTAssembly();
        Place("GameEngine");
        Place("GrayEffectSetter");
        TitlePlace.Read();
    }

    public static void LoadMetadataForAOTAssembly()
    {
        const MetadataMode Mode = MetadataMode.SuperSet;
        foreach (var image in HotfixAssembliesData.aotDllBytes)
        {
            // A missing image is only logged, and the loop goes on with the next one.
            if (image == null)
                ConsoleLog.Error("LoadMetadataForAOTAssembly: an image is missing");
            else
                ConsoleLog.Message(
                    $"LoadMetadataForAOTAssembly:{image.Name}. mode:{Mode} ret:{HotUpdate.LoadMetadata(image.Bytes, Mode)}");
        }
    }

    /// <summary>Creates an object from a template, which outlives all scenes.</summary>
    private static void Place(string template)
    {
        var request = ResManager.Instance.GetResAsync<GameObject>(template);
        request.Catch(StartFailure.ReportDamage);
        request.Then(_ =>
        {
            // A request can end without an object, and then nothing is kept.
            if (request.GetResult() is { } placed)
                Lifetime.KeepAcrossScenes(placed);
        });
    }
}
