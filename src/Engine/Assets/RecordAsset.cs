namespace Vantrel.Engine;

/// <summary>
/// A content record that is an asset of its own: a bundle holds it as a file that names its class, and other records and
/// components refer to it. Records that are only part of another one are plain classes.
/// </summary>
public abstract class RecordAsset : EngineObject;
