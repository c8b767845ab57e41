global using System.Numerics;
global using Vantrel.Core;
global using Vantrel.Core.AssetSystem;
global using Vantrel.Core.Data;
global using Vantrel.Engine;
global using Vantrel.Protocol;
