using Vantrel.Engine;

namespace Vantrel.Bench.Stress;

internal static class Waiting
{
    /// <summary>Lets frames pass until everything is there, so that loading is no part of what is measured.</summary>
    public static void For(Task task)
    {
        SceneHost host = SceneHost.Current;
        host.Service<RenderPipeline>().Device.Uploads.Budget = UploadBudget.Unlimited;
        while (!task.IsCompleted)
            host.StepFrame(0.02f);
        task.GetAwaiter().GetResult();
    }
}
