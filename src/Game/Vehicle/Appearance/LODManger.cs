namespace Vantrel.Core;

/// <summary>
/// For models with a second, coarser set of their meshes: combines each mesh with its
/// counterpart of the same name as two levels of detail. Works slowly, to avoid frame drops.
/// </summary>
public sealed class LODManger : SceneComponent
{
    private const float StartSeconds = 10, BusySeconds = 1;
    private const int FramesPerMesh = 5;

    /// <summary>Screen heights, as fractions, at which main parts and small parts change their level.</summary>
    private const float MainPartHeight = 0.15f, SmallPartHeight = 0.35f;

    /// <summary>Vehicles whose coarse meshes are not used.</summary>
    private static readonly string[] KeepDetail = ["IS-3", "Leopard1"];

    /// <summary>Parents of the coarse and of the fine meshes.</summary>
    public Transform? LODMeshes, OriginMesh;

    public List<MeshRenderer> TankMeshes = [], LoDMeshes = [];
    public bool isMine;

    /// <summary>False from the start of a model until one is finished.</summary>
    public static bool isFree { get; private set; } = true;

    public void SetLOD(bool isMine)
    {
        if (LODMeshes?.Children.FirstOrDefault() is not { } coarse)
            return;

        (LODMeshes, this.isMine, coarse.Object.Active) = (coarse, isMine, true);
        coarse.SetParent(Transform.Parent?.Parent);
        coarse.Position = new Vector3(0, -1000, 0);
        StartReplaceLOD().Forget("Pairing levels of detail");
    }

    public async Task StartReplaceLOD()
    {
        CancellationToken token = Object.Token;
        await Frame.Delay(StartSeconds, token);
        if (!isFree)
            await Frame.Delay(BusySeconds, token);

        isFree = false;
        try
        {
            if (!KeepDetail.Contains(Transform.Root.Object.Get<VehicleInitSystem>()?.VehicleName))
                await PairAll(token);
            LODMeshes?.Object.Destroy();
        }
        finally
        {
            isFree = true;
        }
    }

    private static void Pair(MeshRenderer fine, MeshRenderer coarse, float height)
    {
        coarse.Name += "_LOD";
        coarse.Transform.SetParent(fine.Transform.Parent);
        coarse.Transform.SetLocalPose(fine.Transform.LocalPosition, fine.Transform.LocalRotation);
        Scene.Create("LOD", fine.Transform.Parent).Add<LodGroup>(group => group.Levels = [new() { Height = height, Renderers = [fine] }, new() { Renderers = [coarse] }]);
    }

    private async Task PairAll(CancellationToken token)
    {
        LoDMeshes = LODMeshes?.Object.Collect<MeshRenderer>() ?? [];
        TankMeshes = OriginMesh?.Object.Collect<MeshRenderer>() ?? [];
        GameLog.Info(LogModule.System, "LOD");
        foreach (MeshRenderer fine in TankMeshes)
        {
            bool isMain = fine.Transform.Parent?.Parent?.Object.Name == "TankTransform";
            foreach (MeshRenderer coarse in LoDMeshes)
            {
                if (coarse.Mesh?.Name == fine.Mesh?.Name && (!isMain || coarse.Transform.Parent?.Object.Name == fine.Transform.Parent!.Object.Name))
                    Pair(fine, coarse, isMain ? MainPartHeight : SmallPartHeight);
            }

            for (int frame = 0; frame < FramesPerMesh; frame++)
                await Frame.Next(token);
        }
    }
}
