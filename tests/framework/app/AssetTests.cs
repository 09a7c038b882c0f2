/*
 * Exercises the loading and release of assets, from single requests up to content loaders that
 * follow the references inside config records. TestCatalog plays the source: Provide answers a
 * request at once, Answer completes one that waits, Loads lists what was asked for and Held what
 * has not been given back. Most tests therefore end by checking that nothing is held and that
 * Journal has no errors. Requests go through ResManager or a ResProxy, while records go through
 * ConfigsManager on a RunnableNode, with frames driven by hand. The records at the end are made to
 * fail, to count their life or to name what they need.
 */
using System.Runtime.CompilerServices;
using Engine.Content;
using Engine.Drawing;
using Engine.Objects;
using Engine.Tests;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.Tests.Base;
using Framework.Ui;

namespace Framework.Tests.App;

/// <summary>Each test uses addresses of its own: all front ends draw on one pool.</summary>
public sealed class AssetTests : IDisposable
{
    /// <summary>
    /// Collects what is logged as errors during a test. A test that expects one reads it out or
    /// compares the list, and the others check that it is empty.
    /// </summary>
    private readonly Journal _journal = new();
    private readonly TestCatalog _catalog = new();

    public void Dispose()
    {
        _catalog.Dispose();
        _journal.Dispose();
    }

    [Fact]
    public void A_shared_asset_is_loaded_once_and_the_last_request_is_served_first()
    {
        var served = new List<int>();
        var first = ResManager.Instance.GetResAsync<Texture>("shared").Then(_ => served.Add(1));
        var second = ResManager.Instance.GetResAsync<Texture>("shared").Then(_ => served.Add(2));
        // Asks for the same address as the wrong type. It joins the load under way, gets null in
        // the end, and still counts as a hold.
        var wrong = ResManager.Instance.GetResAsync<TextAsset>("shared");
        Assert.Equal(["shared"], _catalog.Loads);

        var texture = new Texture2D(1, 1);
        _catalog.Answer("shared", texture);
        // The callbacks have run within Answer, the later request before the earlier one.
        Assert.Equal([2, 1], served);
        Assert.Same(texture, first.GetResult());
        Assert.Null(wrong.GetResult());
        var third = ResManager.Instance.GetResAsync<Texture>("shared");
        Assert.True(third.IsCompleted);

        // Four requests were made, the one of the wrong type and the one after the answer
        // included, so it takes four returns. The asset must stay held up to the last of them.
        for (var holds = 4; holds > 0; holds--)
        {
            Assert.Single(_catalog.Held);
            ResManager.Instance.RecycleRes(texture);
        }
        Assert.Empty(_catalog.Held);
        // Giving back a shared asset releases it to the catalog but does not destroy it, unlike a
        // copy of a template.
        Assert.False(texture.IsDestroyed);
        Assert.Empty(_journal.Errors);
        _ = second;
    }

    /// <summary>Records name it by its GUID, and tables by its address.</summary>
    [Fact]
    public void An_asset_with_two_names_goes_back_to_whomever_it_came_from()
    {
        var texture = new Texture2D(1, 1);
        _catalog.Provide("by address", texture);
        _catalog.Provide("by guid", texture);
        var screen = new ResProxy();
        screen.GetResAsync<Texture>("by address");
        ResManager.Instance.GetResAsync<Texture>("by guid");
        screen.GetResAsync<Texture>("by guid");
        // Ends the manager's own request for the GUID, while the screen's two requests stay. The
        // screen must then return the texture twice, once for each name, and after the first time
        // one name is still held.
        ResManager.Instance.RecycleRes(texture);
        screen.DisposeRes(texture);
        Assert.Single(_catalog.Held);
        screen.DisposeRes(texture);
        Assert.Empty(_catalog.Held);
        Assert.Empty(_journal.Errors);
    }

    [Fact]
    public void Templates_are_copied_for_each_holder()
    {
        _catalog.Provide("template", GameObject.CreateTemplate("tree"));
        var one = ResManager.Instance.GetResAsync<GameObject>("template").GetResult()!;
        var two = ResManager.Instance.GetResAsync<GameObject>("template").GetResult()!;
        Assert.NotSame(one, two);
        // Each copy has a load of its own, so the two are held and released independently.
        Assert.Equal(2, _catalog.Held.Count);

        ResManager.Instance.RecycleRes(one);
        Assert.True(one.IsDestroyed);
        Assert.False(two.IsDestroyed);
        // A second return of a destroyed copy must do nothing: neither log an error nor take away
        // the hold that belongs to the other copy.
        ResManager.Instance.RecycleRes(one);
        ResManager.Instance.RecycleRes(two);
        Assert.Empty(_catalog.Held);
        Assert.Empty(_journal.Errors);
    }

    [Fact]
    public void A_nodes_front_end_parks_instances_for_the_next_request()
    {
        _catalog.Provide("parked", GameObject.CreateTemplate());
        var proxy = new ResProxy();
        var instance = proxy.GetResAsync<GameObject>("parked").GetResult();
        // Returning a copy to a proxy parks it alive. The manager's next request gets the same
        // instance, and Loads still has one entry.
        proxy.RecycleRes(instance);
        Assert.Same(instance, ResManager.Instance.GetResAsync<GameObject>("parked").GetResult());
        Assert.Single(_catalog.Loads);
        ResManager.Instance.RecycleRes(instance);
        // The copy came in through this proxy, so it lasts until the proxy goes, even though the
        // manager was the last to use it.
        proxy.Destroy();
        Assert.True(instance!.IsDestroyed);
        Assert.Empty(_catalog.Held);
    }

    [Fact]
    public void A_parked_instance_goes_with_neither_its_next_holder_nor_its_place()
    {
        _catalog.Provide("lent", GameObject.CreateTemplate());
        var (app, scene) = (new ResProxy(), new ResProxy());
        var instance = app.GetResAsync<GameObject>("lent").GetResult()!;
        app.RecycleRes(instance);
        Assert.Same(instance, scene.GetResAsync<GameObject>("lent").GetResult());
        instance.SetActive(true);
        // The scene had merely borrowed the copy. Its end must hand the copy back to the app's
        // pool, switched off, and not destroy it.
        scene.Destroy();
        Assert.False(instance.IsActive);
        Assert.Same(instance, app.GetResAsync<GameObject>("lent").GetResult());

        var place = new GameObject("place");
        // The copy hangs under another object when it is returned. Parking has to take it out of
        // there, or it would be destroyed along with its parent two lines on.
        instance.Transform.SetParent(place.Transform);
        app.RecycleRes(instance);
        Lifetime.Destroy(place);
        Assert.False(app.GetResAsync<GameObject>("lent").GetResult()!.IsDestroyed);

        _catalog.Provide("lent picture", new Texture2D(1, 1));
        var picture = app.GetResAsync<Texture>("lent picture").GetResult();
        app.Destroy();
        // The proxy has already released the picture by going, so this late return must neither
        // fail nor release it twice.
        app.RecycleRes(picture);
        Assert.Empty(_catalog.Held);
        Assert.Empty(_journal.Errors);
    }

    [Fact]
    public void A_request_can_be_given_up_at_every_stage()
    {
        var early = ResManager.Instance.GetResAsync<Texture>("given up");
        var patient = ResManager.Instance.GetResAsync<Texture>("given up");
        // Giving up one request cancels that one alone and leaves the other waiting for the same
        // load.
        ResManager.Instance.StopAsync(early);
        Assert.IsType<AsyncCanelException>(early.Exception);
        Assert.False(patient.IsCompleted);
        ResManager.Instance.StopAsync(patient);
        Assert.Empty(_catalog.Held);

        _catalog.Provide("given up late", GameObject.CreateTemplate());
        var late = ResManager.Instance.GetResAsync<GameObject>("given up late");
        var instance = late.GetResult()!;
        // The request is already complete, so stopping it works like a return: the copy is
        // destroyed and its hold released.
        ResManager.Instance.StopAsync(late);
        Assert.True(instance.IsDestroyed);
        Assert.Empty(_catalog.Held);
        Assert.Empty(_journal.Errors);

        // The address was given up by everyone above, and asking again must work as if for the
        // first time. One request is stopped before the answer, so a single hold is left and one
        // return clears it.
        early = ResManager.Instance.GetResAsync<Texture>("given up");
        patient = ResManager.Instance.GetResAsync<Texture>("given up");
        ResManager.Instance.StopAsync(early);
        _catalog.Answer("given up", new Texture2D(1, 1));
        Assert.Single(_catalog.Held);
        ResManager.Instance.RecycleRes(patient.GetResult());
        Assert.Empty(_catalog.Held);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_collection_of_shader_variants_goes_with_whoever_asked_for_it(bool hasCome)
    {
        // The manager asks for the collection when it is initialized. It is destroyed once before
        // the answer and once after it, and neither case may leave a hold behind.
        var manager = new GlobalPrecacheMgr();
        manager.Initialize();
        if (hasCome)
            _catalog.Answer(GlobalPrecacheMgr.ADDRESSPATH, new ShaderVariantCollection([]));
        manager.Destroy();
        Assert.Empty(_catalog.Held);
        // The text is compared letter by letter with what is logged when the collection has come,
        // so its spelling has to stay as it is. Without an answer nothing is logged.
        Assert.Equal(hasCome ? ["<-- Shder Warm Up"] : [], _journal.Errors);
    }

    [Fact]
    public void Whoever_hears_of_a_request_may_stop_others_or_ask_anew()
    {
        var patient = ResManager.Instance.GetResAsync<Texture>("common");
        // The later request is served first, so its callback stops the other one while the answer
        // is still being handed out. One hold must remain, that of the request that was served.
        var quick = ResManager.Instance.GetResAsync<Texture>("common").Then(_ => ResManager.Instance.StopAsync(patient));
        _catalog.Answer("common", new Texture2D(1, 1));
        Assert.Single(_catalog.Held);
        ResManager.Instance.RecycleRes(quick.GetResult());
        Assert.Empty(_catalog.Held);

        ResAsync<SceneObject>? second = null;
        // The callback asks for the same address while its failure is still being reported. The
        // new request must start a load of its own, not join the one that has just failed, so it
        // waits for the second answer.
        ResManager.Instance.GetResAsync<SceneObject>("stage").Catch(_ => second = ResManager.Instance.GetResAsync<SceneObject>("stage"));
        _catalog.Answer("stage", null);
        Assert.False(second!.IsCompleted);
        _catalog.Answer("stage", new Texture2D(1, 1));
        ResManager.Instance.RecycleRes(second.GetResult()!);
        Assert.Empty(_catalog.Held);

        var front = new ResProxy();
        ResAsync<Texture>? substitute = null;
        // Destroying the proxy cancels the portrait, and the callback then asks the same proxy for
        // a substitute. That request must be cancelled too, or it would outlive the proxy with
        // nobody to return it.
        front.GetResAsync<Texture>("portrait").Catch(_ => substitute = front.GetResAsync<Texture>("substitute"));
        front.Destroy();
        Assert.IsType<AsyncCanelException>(substitute!.Exception);
        Assert.Empty(_catalog.Held);
        Assert.Empty(_journal.Errors);
    }

    [Fact]
    public void A_missing_asset_fails_every_request()
    {
        var waiting = ResManager.Instance.GetResAsync<GameObject>("nowhere");
        _catalog.Answer("nowhere", null);
        var later = ResManager.Instance.GetResAsync<Texture>("nothing here");
        _catalog.Answer("nothing here", null);
        // The failure of a shared asset is remembered: this request fails at once without a new
        // load, so Loads stays at two, one for each address.
        var atOnce = ResManager.Instance.GetResAsync<Texture>("nothing here");
        Assert.Equal("Asset at nowhere Is Null", waiting.Exception!.Message);
        Assert.Equal("Asset at nothing here Is Null", later.Exception!.Message);
        Assert.Equal("Asset at nothing here Is Null", atOnce.Exception!.Message);
        Assert.Equal(2, _catalog.Loads.Count);

        // Each copy is a load of its own: the next holder may have more luck.
        var scene = new ResProxy();
        waiting = scene.GetResAsync<GameObject>("nowhere");
        _catalog.Answer("nowhere", GameObject.CreateTemplate());
        var instance = waiting.GetResult()!;
        Assert.Null(waiting.Exception);
        scene.Destroy();
        Assert.True(instance.IsDestroyed);
    }

    [Fact]
    public void A_node_waits_for_the_scripts_on_the_list_and_loads_without_a_list_too()
    {
        var scripts = new LuaAssetManager();
        var (full, empty) = (new AsyncGroup(), new AsyncGroup());
        scripts.AsyncLoadAsset(full);
        // End closes the group while the list has not arrived yet. The scripts named in the list
        // must still be waited for, although they become known later.
        full.End();
        var last = new TextAsset("last"u8.ToArray());
        _catalog.Provide("first.lua", new TextAsset("first"u8.ToArray()));
        // The list has Windows line ends and an empty line, and neither may turn into a script
        // name. The first script is there at once and the last is not, so the group stays open
        // until it is answered.
        _catalog.Answer(LuaAssetManager.LuaAssetsPathMapPath, new TextAsset("first.lua\r\n\r\nlast.lua\r\n"u8.ToArray()));
        Assert.False(full.IsCompleted);
        _catalog.Answer("last.lua", last);
        Assert.True(full.IsCompleted);
        Assert.Same(last, scripts.GetLuaAsset("last.lua"));
        Assert.Empty(_journal.Errors);

        scripts.ReAsyncLoadAsset(empty);
        empty.End();
        // Without a list the node still has to finish loading: the group completes with no
        // exception, and one logged error names the path of the list.
        _catalog.Answer(LuaAssetManager.LuaAssetsPathMapPath, null);
        Assert.True(empty.IsCompleted);
        Assert.Null(empty.Exception);
        Assert.Contains(LuaAssetManager.LuaAssetsPathMapPath, Assert.Single(_journal.Errors));
    }

    [Fact]
    public void A_node_that_goes_waits_for_no_asset_of_its_children()
    {
        var domain = new RunnableNode();
        domain.AddComponent(new ResourcesCenter { data = new() });
        domain.Initialize();
        LoadableHelper.LoadAsync(domain);
        var scene = new RunnableNode();
        // Asks the parent for a texture that is never answered, so the scene stays in loading. The
        // parent must be destroyed all the same, at once and with no hold left.
        scene.AddComponent(new Borrower());
        domain.AddComponent(scene);
        Assert.True(LoadableHelper.IsLoading(scene));

        domain.Destroy();
        Assert.True(domain.bDestroyed);
        Assert.Empty(_catalog.Held);
        Assert.Empty(_journal.Errors);
    }

    [Fact]
    public void What_nobody_handed_out_is_reported()
    {
        // Returning null is allowed and silent, while an asset that was not handed out is logged
        // by its name.
        ResManager.Instance.RecycleRes(null);
        Assert.Empty(_journal.Errors);
        ResManager.Instance.RecycleRes(new Texture2D(1, 1) { Name = "stray" });
        Assert.Contains("Recycle Error CannotFindRole By Res stray", _journal.ReadError());
    }

    [Fact]
    public void A_failed_scene_is_no_success()
    {
        var request = ResManager.Instance.GetResAsync<SceneObject>("no scene");
        _catalog.Answer("no scene", null);
        Assert.NotNull(request.Exception);

        // A failed scene is not remembered as a result. The second request gets an answer of its
        // own, and its scene counts as loaded until the request's result is returned.
        var retry = ResManager.Instance.GetResAsync<SceneObject>("no scene");
        _catalog.Answer("no scene", new Texture2D(1, 1));
        Scene scene = retry.GetResult()!;
        Assert.Contains(scene, Scenes.Loaded);
        ResManager.Instance.RecycleRes(retry.GetResult());
        Assert.DoesNotContain(scene, Scenes.Loaded);
    }

    [Fact]
    public void A_broken_record_is_named_and_keeps_no_other_out()
    {
        const string Broken = "000000000000000000000000000000b1", Whole = "000000000000000000000000000000b2";
        // With CacheAll the manager asks for the listed records without a loader. The first record
        // throws when it is initialized; the second must get into the store all the same.
        var node = new RunnableNode();
        node.AddComponent(new IDAssetManager
        {
            data = new() { Asset = new() { elements = [new() { Key = Broken, Id = 41 }, new() { Key = Whole, Id = 42 }] } },
        });
        node.AddComponent(new ConfigsManager { CacheAll = true });
        node.Initialize();
        LoadableHelper.LoadAsync(node);
        _catalog.Answer(Broken, new FragileAsset { data = new() });
        _catalog.Answer(Whole, new FragileAsset { data = new() { Whole = true } });

        var store = ConfigsManager.Instance;
        Assert.NotNull(store.Read<FragileRecord>(42));
        // The asset carries no id of its own, so the 41 in the message comes from the map.
        Assert.Contains("41", _journal.ReadError());
        // The store has to end up empty even though a record in it may throw when it is destroyed.
        node.Destroy();
        Assert.Equal(0, store.Count);
    }

    [Fact]
    public void A_content_loader_follows_what_records_need_and_counts_failures()
    {
        const string First = "00000000000000000000000000000001", Second = "00000000000000000000000000000002",
            Icon = "0000000000000000000000000000000a", Model = "0000000000000000000000000000000d";
        var node = new RunnableNode();
        node.AddComponent(new IDAssetManager
        {
            data = new() { Asset = new() { elements = [new() { Key = First, Id = 1 }, new() { Key = Second, Id = 2 }] } },
        });
        node.AddComponent(new ConfigsManager());
        node.AddComponent(new ResourcesCenter { data = new() });
        var loader = new ContentLoader();
        node.AddComponent(loader);
        node.Initialize();
        LoadableHelper.LoadAsync(node);

        // Ids are collected first, and StartLoad then begins with them. The frames run by hand let
        // the loader take the answers and ask for what the new records need.
        loader.AddConfig(1);
        loader.StartLoad();
        DriverHelper.Update();
        // Names one need of each sort: another config record, a plain asset and an appearance.
        // They are answered below out of order and one of them with null, which must count as done
        // so that the loader can finish.
        _catalog.Answer(First,
            new NeedyAsset
            {
                data = new()
                {
                    Needs =
                    [
                        new ConfigAssetReference<NeedyAsset>(Second),
                        new AssetReference<Texture>(Icon),
                        new AppearanceAssetReference(Model),
                    ],
                },
            });
        DriverHelper.Update();
        DriverHelper.Update();
        _catalog.Answer(Icon, null);
        _catalog.Answer(Model, GameObject.CreateTemplate());
        _catalog.Answer(Second, new NeedyAsset { data = new() { Id = 77 } });
        Assert.False(loader.Finished);
        using (new FastClock())
        {
            // The limit of 60 frames makes a loader that hangs fail at the check below instead of
            // blocking the run.
            for (var frame = 0; frame < 60 && !loader.Finished; frame++)
            {
                FrameLoop.Run();
                DriverHelper.Update();
            }
        }

        Assert.True(loader.Finished);
        Assert.NotNull(ConfigsManager.Instance.Read<NeedyRecord>(1));
        // The second record was listed with id 2 but carries 77 itself, and it is found under its
        // own id.
        Assert.NotNull(ConfigsManager.Instance.Read<NeedyRecord>(77));
        var store = ConfigsManager.Instance;
        // The model is not in the list given to the map, yet it is read back under the id that the
        // map returns for its GUID.
        Assert.NotNull(store.Read<AppearanceAsset>(IDAssetManager.Instance[Model]));
        node.Destroy();
        Assert.Equal(0, store.Count);
    }

    /// <summary>A broken record may be in the store, in a file or inside another record, and is named there.</summary>
    [Theory]
    [InlineData("stored")]
    [InlineData("loaded")]
    [InlineData("nested")]
    public void A_record_that_can_not_tell_its_assets_is_named_and_holds_up_no_other(string place)
    {
        const string Mute = "00000000000000000000000000000031",
            Whole = "00000000000000000000000000000032", Icon = "0000000000000000000000000000003a";
        var node = Host((Mute, 31), (Whole, 32));
        // One and the same broken record serves all three cases: it is put into the store
        // beforehand, loaded by reference, or also placed among the parts of the whole record.
        var mute = new MuteAsset { data = new() { Id = 31 } };
        _catalog.Provide(Mute, mute);
        _catalog.Provide(Icon, new Texture2D(1, 1));
        _catalog.Provide(Whole, new NeedyAsset
        {
            data = new()
            {
                Needs = [new ConfigAssetReference<MuteAsset>(Mute), new AssetReference<Texture>(Icon)],
                Parts = place == "nested" ? [mute] : [],
            },
        });
        if (place == "stored")
            ConfigsManager.Instance.Update(mute.data, false);

        var loader = node.GetComponent<ContentLoader>()!;
        loader.AddConfig(32);
        loader.StartLoad();
        RunSecond();
        Assert.True(loader.Finished);
        // The icon stands after the broken reference in the list of needs, so its load shows that
        // the loader went on past the failure.
        Assert.Contains(Icon, _catalog.Loads);
        Assert.Contains(_journal.Errors, error => error.Contains("31") && error.Contains("lost voice"));
        node.Destroy();
    }

    [Fact]
    public void A_content_loader_can_load_more_and_begin_anew()
    {
        const string First = "00000000000000000000000000000041", Second = "00000000000000000000000000000042";
        var node = Host((First, 41), (Second, 42));
        // Given as a function, so that a load after UnloadConfigs gets a fresh asset and not the
        // one already given back.
        _catalog.Provide(First, () => new NeedyAsset { data = new() });
        _catalog.Provide(Second, () => new NeedyAsset { data = new() });
        var loader = new ContentLoaderAsync(ConfigsManager.Instance, node.GetComponent<ResourcesCenter>()!, autoStart: false);
        Assert.Equal("41", Load(41));
        Assert.Equal("41 42", Load(42));
        loader.UnloadConfigs();
        // After unloading, the loader must have forgotten 41 as well: loading 42 alone brings back
        // 42 and nothing else.
        Assert.Equal("42", Load(42));
        Assert.Equal("41 42", Load(41));
        node.Destroy();

        string Load(int id)
        {
            // Adds one id to a loader that may have finished before, and returns which of the two
            // ids are in the store once a second of frames has passed.
            loader.AddConfig(id);
            loader.StartLoad();
            Assert.False(loader.IsCompleted);
            RunSecond();
            Assert.True(loader.IsCompleted);
            return string.Join(" ", new[] { 41, 42 }.Where(ConfigsManager.Instance.Have));
        }
    }

    [Fact]
    public void A_content_loader_that_is_left_halfway_leaves_nothing_behind()
    {
        const string First = "00000000000000000000000000000011",
            Second = "00000000000000000000000000000012", Third = "00000000000000000000000000000013";
        var app = new RunnableNode();
        app.AddComponent(new IDAssetManager
        {
            data = new() { Asset = new() { elements = [new() { Key = First, Id = 1 }, new() { Key = Second, Id = 2 }] } },
        });
        app.AddComponent(new ConfigsManager());
        app.AddComponent(new ResourcesCenter { data = new() });
        app.Initialize();
        LoadableHelper.LoadAsync(app);
        var loader = new ContentLoader();
        var scene = new RunnableNode();
        scene.AddComponent(loader);
        app.AddComponent(scene);

        loader.AddConfig(1);
        loader.AddConfig(2);
        loader.StartLoad();
        DriverHelper.Update();
        // Arrives while the loader still works and asks for a third asset. The scene goes before
        // the next update, so the loader has no chance to follow that need.
        _catalog.Answer(First, new LateAsset { data = new() { Needs = [new AssetReference<Texture>(Third)] } });
        app.RemoveComponent(scene);
        scene.Destroy();
        // This answer comes after the loader has gone. It must be released again, without a record
        // being stored or anything more being loaded.
        _catalog.Answer(Second, new NeedyAsset { data = new() });
        for (var frame = 0; frame < 3; frame++)
            DriverHelper.Update();

        Assert.Equal(0, ConfigsManager.Instance.Count);
        Assert.DoesNotContain(Third, _catalog.Loads);
        app.Destroy();
        Assert.Empty(_catalog.Held);
    }

    [Fact]
    public void A_record_stays_until_the_last_loader_that_relies_on_it_has_gone()
    {
        const string Path = "00000000000000000000000000000021";
        var app = new RunnableNode();
        app.AddComponent(new IDAssetManager { data = new() { Asset = new() { elements = [new() { Key = Path, Id = 21 }] } } });
        app.AddComponent(new ConfigsManager());
        app.AddComponent(new ResourcesCenter { data = new() });
        app.Initialize();
        LoadableHelper.LoadAsync(app);
        var city = Load();
        _catalog.Answer(Path, new PathAsset { data = new() });
        var path = ConfigsManager.Instance.Read<PathRecord>(21)!;
        // The second scene finds the record in the store, so there is no further load and the
        // record now has two users.
        var guide = Load();
        Assert.Single(_catalog.Loads);

        app.RemoveComponent(city);
        city.Destroy();
        // A record without users ends when a frame runs, not when its scene is destroyed. The
        // frame has to pass here to show that the other scene really keeps the record.
        FrameLoop.Run();
        Assert.Equal(1, path.Made);
        Assert.Equal(0, path.Ended);
        Assert.Same(path, ConfigsManager.Instance.Read<PathRecord>(21));

        // Left and entered again within a frame, the scene finds the same record, whose end was due.
        app.RemoveComponent(guide);
        guide.Destroy();
        // No frame runs between the end of the last user and this load, so the pending end must be
        // called off. Otherwise the record would be destroyed under its new user.
        city = Load();
        FrameLoop.Run();
        Assert.Equal(1, path.Made);
        Assert.Equal(0, path.Ended);
        Assert.Same(path, ConfigsManager.Instance.Read<PathRecord>(21));
        Assert.Single(_catalog.Loads);
        app.RemoveComponent(city);
        city.Destroy();
        FrameLoop.Run();
        Assert.Equal(1, path.Made);
        Assert.Equal(1, path.Ended);
        Assert.Equal(0, ConfigsManager.Instance.Count);
        app.Destroy();

        RunnableNode Load()
        {
            var (scene, loader) = (new RunnableNode(), new ContentLoader());
            scene.AddComponent(loader);
            app.AddComponent(scene);
            loader.AddConfig(21);
            // The same id is added twice on purpose. Leaving the scene must release the record
            // completely, so the repetition may not count as a second use.
            loader.AddConfig(21);
            loader.StartLoad();
            DriverHelper.Update();
            return scene;
        }
    }

    [Fact]
    public void An_asset_that_is_never_handed_back_is_loaded_once_for_all_loaders()
    {
        const string Path = "00000000000000000000000000000051";
        var node = Host((Path, 51));
        _catalog.Provide(Path, () => new ReservedAsset { data = new() });
        // Both rounds load and unload the same record. The reserved asset must stay with the node
        // in between, so there is one load, and the hold ends with the node.
        for (var fight = 0; fight < 2; fight++)
        {
            var loader = new ContentLoaderAsync(ConfigsManager.Instance, node.GetComponent<ResourcesCenter>()!, autoStart: false);
            loader.AddConfig(51);
            loader.StartLoad();
            RunSecond();
            loader.UnloadConfigs();
        }
        Assert.Single(_catalog.Loads);
        node.Destroy();
        Assert.Empty(_catalog.Held);
    }

    [Fact]
    public void A_content_loader_that_nobody_started_goes_with_its_node()
    {
        var node = Leave();
        GC.Collect();
        Assert.False(node.IsAlive);

        // Kept out of line so that no local of the set-up lives on in the caller's frame.
        // Otherwise the node could still be reachable during GC.Collect, and the check would fail
        // for the wrong reason.
        [MethodImpl(MethodImplOptions.NoInlining)]
        static WeakReference Leave()
        {
            var node = new RunnableNode();
            node.AddComponent(new ConfigsManager());
            node.AddComponent(new ResourcesCenter { data = new() });
            node.AddComponent(new ContentLoader());
            node.Initialize();
            LoadableHelper.LoadAsync(node);
            DriverHelper.Update();
            var resources = node.GetComponent<ResourcesCenter>()!;
            node.Destroy();
            DriverHelper.Update();
            // A weak reference does not keep its target alive, so it shows whether anything still
            // refers to a component of the destroyed node.
            return new(resources);
        }
    }

    /// <summary>A loaded node that can load these config assets.</summary>
    private static RunnableNode Host(params (string Guid, int Id)[] configs)
    {
        // The map comes first among the components and ties each GUID to its id. Callers reach the
        // store through ConfigsManager.Instance once the node is loaded, and have to destroy the
        // node themselves.
        var node = new RunnableNode();
        var map = new IDAssetMapAsset { elements = [.. configs.Select(config => new IDAssetPair { Key = config.Guid, Id = config.Id })] };
        node.AddComponent(new IDAssetManager { data = new() { Asset = map } });
        node.AddComponent(new ConfigsManager());
        node.AddComponent(new ResourcesCenter { data = new() });
        node.AddComponent(new ContentLoader());
        node.Initialize();
        LoadableHelper.LoadAsync(node);
        return node;
    }

    private static void RunSecond()
    {
        using var clock = new FastClock();
        // Runs a fixed number of frames and does not look at any loader, so callers check
        // completion afterwards. The fast clock is in force for these frames and is given up on
        // return.
        for (var frame = 0; frame < 60; frame++)
        {
            FrameLoop.Run();
            DriverHelper.Update();
        }
    }
}

/// <summary>Can't say what it needs.</summary>
public class MuteRecord : NeedyRecord
{
    /// <summary>
    /// The text is looked for in the journal, which proves that the logged error is this one.
    /// </summary>
    public override void CollectAssets(List<AssetReference> assets) => throw new InvalidOperationException("lost voice");
}

public class MuteAsset : ConfigAsset<MuteRecord>;

/// <summary>Loads an asset from its node's parents.</summary>
public class Borrower : FullyComponent
{
    /// <summary>
    /// Joining the group ties the node's loading to the request: as long as the texture is not
    /// answered, the node counts as loading.
    /// </summary>
    public override void OnAsyncLoad(IAsyncGroup group) =>
        Context.FindComponent<ResourcesCenter>(true)!.GetResAsync<Texture>("borrowed").Join(group);
}

/// <summary>Holds memory from its entry into the store on.</summary>
public class PathRecord : SerializedIdentityData, IInitializable, IDestroyable
{
    /// <summary>
    /// Made and Ended count the calls of Initialize and Destroy, so a test can tell a record that
    /// was kept from one that was ended and made again.
    /// </summary>
    public int Made { get; private set; }
    public int Ended { get; private set; }

    public void Initialize() => Made++;

    public void Destroy() => Ended++;
}

public class PathAsset : ConfigAsset<PathRecord>;

/// <summary>
/// Differs from PathAsset by the IReservedAsset mark alone, so a different result with the same
/// record comes from the mark.
/// </summary>
public class ReservedAsset : ConfigAsset<PathRecord>, IReservedAsset;

public class LateRecord : NeedyRecord, ILaterInitializable;

public class LateAsset : ConfigAsset<LateRecord>;

public class FragileRecord : SerializedIdentityData, ILaterInitializable, IInitializable, IDestroyable
{
    /// <summary>
    /// False unless a test sets it, so a record is broken by default.
    /// </summary>
    public bool Whole;

    public void Initialize()
    {
        if (!Whole)
            throw new InvalidOperationException("crack");
    }

    /// <summary>
    /// Repeats the check, so a broken record throws at its end as well as at its start.
    /// </summary>
    public void Destroy() => Initialize();
}

public class FragileAsset : ConfigAsset<FragileRecord>;

public class NeedyRecord : SerializedIdentityData, IAssetCollector, INestedAssetCollector
{
    /// <summary>
    /// Both lists start empty, so a record with no needs can be collected without a null check.
    /// </summary>
    public AssetReference[] Needs = [];
    public ScriptableAsset[] Parts = [];

    /// <summary>
    /// Virtual so that MuteRecord can fail here while it still reports its nested parts in the
    /// usual way.
    /// </summary>
    public virtual void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, Needs);

    public void CollectNestedAsset(List<ScriptableAsset> assets) => AssetCollectorHelper.Collect(assets, Parts);
}

public class NeedyAsset : ConfigAsset<NeedyRecord>;
