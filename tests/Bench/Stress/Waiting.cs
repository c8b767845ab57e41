using Vantrel.Engine;

namespace Vantrel.Bench.Stress;

internal static class Waiting
{
    /// <summary>Runs frames until a task is complete, so that no measured frame includes loading.</summary>
    public static void For(Task task)
    {
        SceneHost host = SceneHost.Current;
        host.Service<RenderPipeline>().Device.Uploads.Budget = UploadBudget.Unlimited;
        while (!task.IsCompleted)
            host.StepFrame(0.02f);
        task.GetAwaiter().GetResult();
    }
}
