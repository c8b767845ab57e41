namespace Vantrel.Core.GameMode;

// Modelling of the mesh of one part.
public sealed partial class VehicleDIYGameMode
{
    /// <summary>Models the mesh of a part.</summary>
    public RuntimePlyformContainer Plyform { get; } = new();

    public void EditMesh(PlyformMesh? mesh)
    {
        if (mesh is null)
            return;

        // Do not model a mesh whose data could not be read, since that would overwrite the data.
        if (Array.Find(bindings, binding => binding.reference is DIYPlyformReference { HasUnreadableMesh: true } body && body.plyformMesh == mesh) is { } unread)
        {
            GameDialog.ShowToast(LocalizationManager.Format("VehicleLoadFailed", unread.rule.GetDisplayName()));
            return;
        }

        SaveEditedMesh();
        CurEditType.Set(EEditType.Plyform);
        Plyform.PickMesh(mesh);
        Plyform.CurEditType.Set(EPlyformEditType.Face);
        _meshCommands.Clear();
        RefreshGizmoEnabled();
    }

    /// <summary>Begins to model the picked part, if it has a mesh that can be modelled, or ends the modelling.</summary>
    public void ToggleMeshEdit()
    {
        if (CurEditType.Get() == EEditType.Plyform)
            EditObject();
        else if (GetPickedRule() is { } rule)
            EditMesh((GetBinding(rule.ruleGuid)?.reference as DIYPlyformReference)?.plyformMesh);
    }

    /// <summary>Ends the modelling of a mesh, and clears its undo history.</summary>
    public void EditObject()
    {
        // Rebuild the vehicle, since the box for picking the part must match its new shape.
        if (SaveEditedMesh())
            SetDirty();
        CurEditType.Set(EEditType.Object);
        Plyform.PickMesh(null);
        Plyform.CurEditType.Set(EPlyformEditType.None);
        _meshCommands.Clear();
        RefreshGizmoEnabled();
    }

    /// <summary>Stores the modelled mesh in its part. False if there is nothing to store.</summary>
    public bool SaveEditedMesh()
    {
        if (Plyform.selectedMesh is not { } mesh || Array.Find(bindings, binding => (binding.reference as DIYPlyformReference)?.plyformMesh == mesh) is not { } edited ||
            GetRule(edited.rule.ruleGuid) is not { } rule)
            return false;

        rule.SetCustomBuffer(((DIYPlyformData)edited.baseData).SaveMesh(mesh.Shape));
        GameLog.Info(LogModule.UI, "The edited mesh is saved.");
        return true;
    }
}
