namespace Vantrel.Core;

/// <summary>A vehicle assembled from parts.</summary>
/// <param name="Instance">The model.</param>
/// <param name="TextData">Parameters of the vehicle; see <see cref="VehicleDataBuilder"/>.</param>
/// <param name="Bindings">Parts of the vehicle, in the order of the design.</param>
public sealed record DIYVehicle(SceneObject Instance, VehicleTextData TextData, DIYRuntimeBindingData[] Bindings);

/// <summary>Assembles vehicles from parts.</summary>
public static partial class DIYCreateVehicleUtil
{
    /// <summary>
    /// Position of vehicles during their assembly, out of sight and reach, and the
    /// offset to the next one. Vehicles assembled at the same time must not touch.
    /// </summary>
    private static readonly Vector3 AssemblyOrigin = new(0, -9999, 0), ToNext = new(200, 0, 0);

    private const int Places = 16;

    /// <summary>
    /// Cost of these parts in addition to their models and bodies: each turret and gun is aimed and fired separately, and a trailer has
    /// wheels to simulate.
    /// </summary>
    private const long Weapon = 200, Trailer = 3000;

    /// <summary>Cost of each shell that a gun fires in a second, up to a maximum rate, since each shell in flight has to be simulated.</summary>
    private const float CostPerShell = 200, MaxShellsPerSecond = 50;

    /// <summary>Maximum number of a vehicle's colliders that push others, since the physics solve each touching pair separately.</summary>
    private const int MaxColliders = 200;

    /// <summary>
    /// Assembles a vehicle. Null if a part is missing or broken, or if the vehicle
    /// exceeds its budget; in the workshop, the player has been told so.
    /// </summary>
    /// <param name="userDefined">The design. Children may come before their parents.</param>
    /// <param name="previousBindings">The parts of the last assembly, to be used again where they still fit.</param>
    /// <param name="isBindComponents">True for a unit; false to show only the parts, as in the workshop.</param>
    /// <param name="isAsyncNextframe">Takes a frame for each new part, so that the picture does not stop.</param>
    /// <param name="token">Cancels the assembly, and removes the new parts.</param>
    public static async Task<DIYVehicle?> AsyncCreateVehicle(
        DIYUserDefined userDefined, IReadOnlyList<DIYRuntimeBindingData>? previousBindings, bool isBindComponents, bool isAsyncNextframe, CancellationToken token = default)
    {
        // Do not build a unit from a design that has exceeded its budget.
        bool wasTooMuch = userDefined.isTooMuch;
        if (wasTooMuch && isBindComponents)
            return null;

        try
        {
            using var budget = new SceneBudget(isBindComponents ? SceneBudgets.Design : SceneBudgets.DesignInWorkshop);
            return await AssembleAsync(userDefined, previousBindings, isBindComponents, isAsyncNextframe, token);
        }
        catch (BudgetExceededException)
        {
            userDefined.isTooMuch = true;
            return null;
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            // If this was to be a unit, do not tell the player: the caller handles the failure.
            GameLog.Error(LogModule.DIY, $"'{userDefined.definedName}' cannot be built:", e);
            if (!isBindComponents)
                GameDialog.ShowToast(LocalizationManager.Format("VehicleLoadFailed", (e as MissingModelException)?.Part ?? userDefined.definedName));
            return null;
        }
        finally
        {
            if (userDefined.isTooMuch && !wasTooMuch)
                SceneBudgets.ReportExceeded(userDefined.definedName);
        }
    }

    private static async Task<DIYVehicle?> AssembleAsync(
        DIYUserDefined userDefined, IReadOnlyList<DIYRuntimeBindingData>? previousBindings, bool isBindComponents, bool isAsyncNextframe, CancellationToken token)
    {
        if (Bind(userDefined, previousBindings ?? []) is not { } bindings)
            return null;

        Dictionary<DIYBaseData, SceneObject> templates = await LoadTemplatesAsync(bindings);
        token.ThrowIfCancellationRequested();
        Vector3 aside = AssemblyOrigin + SceneHost.Current.Service<AssemblySlots>().Next() * ToNext;
        SceneObject root = RootOf(bindings) ?? CreateRoot(userDefined, aside, isBindComponents);
        DIYRuntimeBindingData[] created = Array.FindAll(bindings, static binding => !binding.hasInstanceObject);
        try
        {
            foreach (DIYRuntimeBindingData binding in created)
            {
                CreateInstance(binding, templates[binding.baseData], aside, isBindComponents);
                if (isAsyncNextframe)
                    await Frame.Next(token);
            }

            new PartHierarchyBuilder(userDefined, bindings, root.Transform).Build();
            RemoveOthers(previousBindings ?? [], bindings);
            await Task.WhenAll(created.Select(static binding => PaintAsync(binding.reference!)));
            foreach (DIYRuntimeBindingData binding in bindings)
                await binding.baseData.AsyncBuildInstance(binding, isBindComponents);
            token.ThrowIfCancellationRequested();
            if (isBindComponents)
            {
                LimitSolids(root);
                DeformableMeshBatcher.Merge(userDefined.definedName, bindings, templates);
            }

            VehicleTextData numbers = new VehicleDataBuilder(userDefined, bindings).Build();
            var values = new PartPropertyApplier(bindings, isBindComponents);
            foreach (DIYRuntimeBindingData binding in bindings)
            {
                values.Apply(binding);
                binding.reference!.TintToVehicle(numbers.paint);
            }

            new VehicleReferenceBuilder(bindings, root, numbers).Fill(isBindComponents);
            long cost = GetCost(root.Transform) + GetShellCost(bindings);
            GameLog.Info(LogModule.DIY, $"'{userDefined.definedName}' takes {cost} of {SceneBudgets.Design} pieces");
            if (cost > (isBindComponents ? SceneBudgets.Design : SceneBudgets.DesignToShow))
                throw new BudgetExceededException();
            userDefined.isTooMuch = !isBindComponents && cost > SceneBudgets.DesignToSave;
            return new DIYVehicle(root, numbers, bindings);
        }
        catch
        {
            // Destroy the new parts separately: those that are not attached yet would not be removed with the root.
            Array.ForEach(created, static binding => SceneNodeManager.ObjectDestroy(binding.instanceObject));
            if (previousBindings is null)
                SceneNodeManager.ObjectDestroy(root);
            throw;
        }
    }

    /// <summary>
    /// Cost of all parts, including those kept from the last assembly. Parts on turrets count once for each turret below them, since each
    /// one moves them again.
    /// </summary>
    private static long GetCost(Transform root)
    {
        long pieces = 0;
        var open = new Stack<(Transform Node, int Turrets)>([(root, 0)]);
        while (open.TryPop(out (Transform Node, int Turrets) at))
        {
            // Skip the workshop's own boxes for picking parts.
            if (at.Node.Object.Get<DIYRuleGUIDViewData>() is not null)
                continue;

            DIYBaseReference? part = at.Node.Object.Get<DIYBaseReference>();
            int turrets = at.Turrets + (part is DIYTurretReference ? 1 : 0);
            long work = part switch { DIYTurretReference or DIYGunReference => Weapon, DIYTrailerReference => Trailer, _ => 0 };
            pieces += (SceneBudget.CostOf(at.Node.Object) + work) * Math.Max(1, turrets);
            foreach (Transform child in at.Node.Children)
                open.Push((child, turrets));
        }

        return pieces;
    }

    /// <summary>Cost of the shells of all guns.</summary>
    private static long GetShellCost(DIYRuntimeBindingData[] bindings) =>
        (long)bindings.Sum(static part => part.baseData is DIYGunData gun ? CostPerShell / MathF.Max(gun.GetCustomTankFireParameter(part.rule).ShortestPause, 1 / MaxShellsPerSecond) : 0);

    /// <summary>
    /// Limits the number of colliders that push others; shots still hit all of them. Those
    /// of the hull and trailers have priority, since the vehicle stands on them.
    /// </summary>
    private static void LimitSolids(SceneObject root)
    {
        foreach (Collider solid in root.Collect<Collider>().Where(static solid => solid.IsPushing)
            .OrderBy(static solid => solid.Object.GetAbove<DIYBaseReference>() is ITrackHullReference or DIYTrailerReference ? 0 : 1).Skip(MaxColliders))
        {
            solid.ExcludeLayers = ~0;
        }
    }

    /// <summary>Creates a binding for each rule. Parts that exist already keep their binding.</summary>
    private static DIYRuntimeBindingData[]? Bind(DIYUserDefined userDefined, IReadOnlyList<DIYRuntimeBindingData> previous)
    {
        Dictionary<string, DIYRuntimeBindingData> standing = previous.Where(static binding => binding.hasInstanceObject).DistinctBy(static binding => binding.rule.ruleGuid)
            .ToDictionary(static binding => binding.rule.ruleGuid);
        var bindings = new List<DIYRuntimeBindingData>();
        foreach (DIYUserDefined.Rule rule in userDefined.rules)
        {
            if (DIYDataManager.Instance.GetData(rule.itemGuid) is not { } data)
            {
                GameDialog.Tell("Can not Load Tank. Missing Item: " + rule.itemGuid);
                return null;
            }

            if (standing.Remove(rule.ruleGuid, out DIYRuntimeBindingData? known) && known.baseData == data)
                bindings.Add(known.WithRule(rule));
            else
                bindings.Add(new DIYRuntimeBindingData { baseData = data, rule = rule });
        }

        return [.. bindings];
    }

    private static async Task<Dictionary<DIYBaseData, SceneObject>> LoadTemplatesAsync(DIYRuntimeBindingData[] bindings)
    {
        DIYBaseData[] parts = [.. bindings.Where(static binding => !binding.hasInstanceObject).Select(static binding => binding.baseData).Distinct()];
        SceneObject?[] models = await Task.WhenAll(parts.Select(static part => SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<SceneObject>(part.ABLoadUri)));
        if (Array.IndexOf(models, null) is >= 0 and var missing)
            throw new MissingModelException(parts[missing]);

        return parts.Zip(models).ToDictionary(static pair => pair.First, static pair => pair.Second!);
    }

    /// <summary>The vehicle that parts of the last assembly belong to.</summary>
    private static SceneObject? RootOf(DIYRuntimeBindingData[] bindings) =>
        Array.Find(bindings, static binding => binding.hasInstanceObject)?.instanceObject!.GetAbove<DIYVehicleComponentsReferenceManager>()?.Object;

    private static SceneObject CreateRoot(DIYUserDefined userDefined, Vector3 aside, bool isBindComponents)
    {
        SceneObject root = Scene.Create(userDefined.definedName);
        root.Layer = SceneLayers.VehicleRig;
        root.Transform.SetPose(aside, Quaternion.Identity);
        root.Add<RigidBody>(body => (body.IsKinematic, body.UseGravity, body.Constraints) = (!isBindComponents, false, Freeze.All));
        root.Add<DIYVehicleComponentsReferenceManager>();
        root.Add<VehicleComponentsReferenceManager>();
        root.Add<VehicleLODComponent>(part => part.lodGroup = root.Add<LodGroup>());
        return root;
    }

    private static void CreateInstance(DIYRuntimeBindingData binding, SceneObject template, Vector3 aside, bool isBindComponents)
    {
        SceneObject part = Scene.Instantiate(template, aside, Quaternion.Identity);
        part.Name = "";
        binding.instanceObject = part;
        binding.reference = part.Get<DIYBaseReference>() ?? throw new InvalidOperationException($"the model of the part '{binding.baseData.GetDisplayName()}' does not say what is what in it");
        if (isBindComponents)
            return;

        binding.reference.RefreshBound(binding);
        part.Collect<CharacterController>(inactive: true).ForEach(static walker => walker.Enabled = false);
        binding.reference.ShowArmour();
    }

    /// <summary>
    /// Applies the game's paint to a new part, which gets its own copies of
    /// the materials. The moving tracks of finished hulls are not painted.
    /// </summary>
    public static Task PaintAsync(DIYBaseReference reference)
    {
        List<CoreRPMatComponent> exceptions = reference.Object.Collect<CoreRPMatComponent>(inactive: true);
        SceneObject?[] tracks = reference is DIYHullReference hull ? [hull.LeftTrack, hull.RightTrack] : [];
        IEnumerable<MeshRenderer> painted = reference.renderers.Where(renderer =>
            renderer.Exists() && !tracks.Contains(renderer.Object) && !tracks.Contains(renderer.Transform.Parent?.Object));
        return BaseInitSystem.ApplySRPMat(exceptions, painted, isSmoothness: true, reference.ownedMaterials);
    }

    /// <summary>
    /// Removes parts of the last assembly that the design no longer has. Remaining children have already been attached elsewhere.
    /// </summary>
    private static void RemoveOthers(IReadOnlyList<DIYRuntimeBindingData> previous, DIYRuntimeBindingData[] bindings)
    {
        foreach (DIYRuntimeBindingData old in previous)
        {
            if (old.hasInstanceObject && !Array.Exists(bindings, binding => binding.instanceObject == old.instanceObject))
                old.instanceObject!.DestroyNow();
        }
    }

    private sealed class MissingModelException(DIYBaseData part) : Exception($"the part '{part.GetDisplayName()}' has no model {part.ABLoadUri}")
    {
        public string Part => part.GetDisplayName();
    }

    /// <summary>Counter of assembly positions. Each game has its own, so that it stays deterministic.</summary>
    private sealed class AssemblySlots : SceneService
    {
        private int _next;

        public int Next() => _next++ % Places;
    }
}
