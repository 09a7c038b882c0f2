/*
 * Runs one download pass as a coroutine when the screen starts, then reports to CheckUpdateMgr.
 * OnStart finds the manager and starts OnCheckUpdate, which waits for OnDoUpdateOperaton. That
 * routine ends with nothing to fetch, a failed download or a finished one, and the same report
 * follows in each case.
 */
using System.Collections;
using Engine.Content;
using Framework.Base;
using Game.Start;

namespace Game.Screens;

/// <summary>Downloads new content, and shows the progress. The game continues even if the download fails.</summary>
public class CheckUpdateViewView : CheckUpdateViewViewBase
{
    private CheckUpdateMgr? _checkUpdateMgr;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        m_LoadingText.Active = false;
        // The bar is hidden at first. Usually there is nothing new, and the bar would only flash up.
        m_rect.Active = false;
    }

    public override void OnStart()
    {
        base.OnStart();
        _checkUpdateMgr = Context.FindComponent<CheckUpdateMgr>(true);
        RefreshUpdateDegree(0);
        RoutineManager.Instance.Start(OnCheckUpdate());
    }

    public override void OnEnd()
    {
        base.OnEnd();
        // The routine is not stopped here. If it is still running, the cleared field makes it skip
        // its report.
        _checkUpdateMgr = null;
    }

    private IEnumerator OnCheckUpdate()
    {
        yield return OnDoUpdateOperaton();
        _checkUpdateMgr?.OnUpdateDone();
    }

    private void RefreshUpdateDegree(float degree)
    {
        m_Process.Progress = degree;
        // A degree runs from 0 to 1, so 0.256 shows as "26%".
        m_ProcessTip.Text = $"{MathF.Round(degree * 100)}%";
    }

    private IEnumerator OnDoUpdateOperaton()
    {
        var keys = AssetCatalog.Current.Locators.SelectMany(locator => locator).ToList();
        var size = AssetCatalog.Current.GetDownloadSize(keys);
        yield return size;
        if (size.Result <= 0)
        {
            RefreshUpdateDegree(1);
            yield break;
        }
        m_rect.Active = true;
        var download = AssetCatalog.Current.Download(keys);
        while (!download.IsDone)
        {
            RefreshUpdateDegree(download.Progress);
            // Hands the frame back, as the loop would otherwise block the game while it polls.
            yield return null;
        }
        if (download.Status != AssetStatus.Succeeded)
        {
            Log.Error("The new content could not be downloaded: {0}", download.Exception);
            // Released only after the error has been read from it.
            AssetCatalog.Current.Release(download);
            yield break;
        }
        RefreshUpdateDegree(download.Progress);
        AssetCatalog.Current.Release(download);
        yield return null;
    }
}
