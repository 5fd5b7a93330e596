// What searches for records are made of, in words. A box leaves the page with its value when each word of its label stands
// here, so a word that is missing costs a lesson its value: add it to its list, where the alphabet has it. Plurals and
// run-together names ("docnum") are understood; the labels of other languages stand beside the English ones.

/** What every record has: nobody signs in or pays with these. They leave also where a form asks who somebody is. */
const RECORD = `
  acte ain akte altkey apn arn band bbl bk blatt blk block book case cfn deed doc docket document documento dokument
  escritura finca flur flurstück flurstueck folio gemarkung gpin grantee grantor inst instr instrument karte liber
  libre libro lien livre lot map mapa mappale mappe mbl mblu mortgage mortgagee mortgagor otorgante page pagina página
  parcel parcela parcelle parid particella parzelle perceel pg pid plan plat poligono polígono ppin range rng sbl
  seite sheet tmk tms tomo township tshp twp upin urkunde vol volume
`;

/** What else only records have, or where they are kept. */
const KEPT = `
  aantekening abandonment abatement abridgement abstract abuttal abutter abutting acc accession acequia acquéreur adit
  adjacent adjoiner adjoining adjudication administration administrator affidavit afn aliquot allotment allottee
  amended amtsgericht anotación aperture appeal appellant appellee apportionment appraisal appraisement appraiser
  appropriative appropriator arb arpent arrière artigo asbuilt asiento assessee assessor assessors assignee assignment
  assignor associated atlas ats auctioneer auditor averbação averbamento azimuth barony base baseline bathymetric
  bearing benchmark benefice beneficiary bequest bikeway bloque blueprint bnr bond borrower bounded bounds bruksnummer
  burgh buyer cab cabinet cadastral cadastrale cadastre callnumber cama canal cartographer cartório cartouche
  cartulary catasto catastral catastro cause cens census cession chainage chainman chancery chart charter claimant cob
  codicil collection colliery comarca commissioner complainant comprador concession condemnation condemnee condemnor
  condo condominium conservateur conservator conservatoria conservatória contour contract contributor conveyance
  conveyed conveyee conveyor copyhold corner cote courses covenant covenantor coverage cpr creditor crfn cross crown
  ctf culvert curator curatorship curb curtesy custodial customal datum dealing debtor deceased decedent declaration
  declination decree decreed dedication deedbox deeded defendant delineator delinquent depicted deposited designation
  désignation devise devisee diligencias directory diseño disponee distributee ditch docketed domicile donee donor
  dower drafter draftsman drain drainage drawer drawing drawn driller dwg easement easting eigentum eigentümer
  ejectment ejerlav eminent enclosure encumbrance engineer engraver enregistered entry entryman enumeration equalised
  equalized equity escalera escheat escheator escribano estate estreat excise executor expediente exposure
  expropriation extent fabbricati facsimile fastighet feoffee feoffment feoffor feuille ficha fiche fiduciary filing
  film finding flightline foglio fojas fonds foreclosure formation fraction frame freehold freeholder gård gårdsnummer
  garnishee gatebox gazetteer geo geodetic geologic geological glebe gnr gore government governor govt gradeline
  granter graticule gravesite grundbuch grundbuchamt grundbuchbezirk grundbuchblatt grundstück guardian guardianship
  hachure hanger headgates headright heir hereditament highway hoja homestead homesteader household householder
  hydrant hydrographic hypothecaire hypothécaire hypothèque hypsography hypsometric image img immeuble inclosure
  incumbent indenture indexed indexing inlot inmueble inquisition inscrição inscripción inscripciones inscription
  inset interdiction interred intestatario intestate intestato inventory ipm iscrizione isobath isoline jacket
  judgement judgment kadaster katasteramt katasternummer käufer kiinteistö labor lageplan landowner layout leaf league
  leasehold leaseholder ledger legacy legajo legatee leggerartikel lender lessee lessor letting libellant libellee
  licensee lidar liegenschaft liegenschaftsbuch lienholder linc lispendens lithograph lithographer littoral locater
  locator locus lodged lods lodsnummer log lotting manhole manor manorial manuscript mapmaker marginal marker matr
  matrícula matrikelnummer matriz matter memorandum memorial meridian metes microfiche microfilm milepost militia
  millsite minor minute minutier mob modification monument mosaic mudflat muniment mylar napoléonien nautical ncb
  neatline negative nenner northing notaría obligee obligor orator oratrix orphan orthophoto outlot owner ownership
  ozalid partita partition patent patented patentee pavement pendens perambulated perambulation perceelnummer perch
  petition petitioner photogrammetry photostat placer plaintiff planche planimetric plano planta plate platted plot
  plss porción portion predial prédio preemption premise principal probate projection prop propietario propriétaire
  proprietario proprietor protocolo provenance puerta purchaser qtr quad quadrangle quadrat quarter quitclaim quitrent
  rack railroad rancheria rancho rateable ratepayer reception recordation recording reel ref reference referencia
  regiment register registral registrar related relator relocation remainder remainderman rentroll répertoire replat
  repository reservation reservoirs respondent resubdivision reversion reversioner rightofway riparian riss rod roll
  ros route royalty sanborn sasine scale schedule scrip scripee seam seigneurie seigneury seller sepia serial
  servitude settlor severance sewer sewerage shelf shelfmark sidewalk situs slide slot soil sounding spud stamping
  station stereo stopes strap strata style subdiv subdivision subdivisión sublease subordination succession surety
  surrogate survey surveyed surveyor swamp swis taxable taxpayer terreni terrier testamentary testate testator
  testatrix tidewater tilan tinglysning tithe tithing titular topo topographic toponym torrens townland tps tracing
  tract transferee transferor trascrizione traverse triangulation trs trustee trustor tube turnout turnpike tutorship
  unitized unorganized unpatented usufruct valuation variation vellum vendedor vendee vendeur vendor verdict verkäufer
  vermessung vesting vestry viewers ward warrant warrantee watercourse watermain waterway well will zähler
`;

/** Who is searched for. In a form that may be an order, these are its owner's. */
const PERSON = `
  achternaam affiant aka alias apellido architect artist attorney bride builder business carpenter chief child clan
  clergyman client cognome colonel company compiler consort contractor corp corporation deponent draughter draughtsman
  duke earl editor entity esquire familienname family farmer father firm first fname forename gent given groom head
  husband illustrator inc individual initial institution judge justice kinsman lady landlord last llc lname lord ltd
  magistrate maiden man mason merchant mi middle minister mname naam nachname name nm nom nombre nome occupier
  organisation organiser organization organizer parson party pensioner people person photographer planter prefix
  prenom prénom razon razón rector relict resident sailor scribe sobrenome social soldier sponsor spouse suffix
  surname tenant trader tribal tribe veteran vicar voornaam vorname who whom whose widow widower wife witnesses woman
  yeoman
`;

/** Where it lies. */
const PLACE = `
  addr address allee allée alley apartment apt archdeaconry area arrondissement av ave avenida avenue bairro barrio
  basin bay bezirk bldg blockface blvd boro borough boulevard bounding branch brook building bundesland calle campus
  canton cap cape carretera chemin cidade circle circonscription citta città city ciudad close colonia commune
  community comune concelho continent coordinate corso country county cove cp creek crescent croft deanery departement
  département depot diocese direction directional district distrito dit dock door dr drive east environs epsg estrada
  factory farm ferry fonciere foncière forest frazione freguesia gap gasse gemeente gemeinde glen hameau hamlet harbor
  hausnummer heading hill hollow homeowner house huisnummer hundred hundredal hwy impasse intersecting island kreis
  lake landing landkreis lane lat lathe latitude latlong liberty lieu lng locale località locality location lon long
  longitude loop manzana marsh meadow mews mountain muni municipality municipio nbhd neck neighborhood neighbourhood
  north ocean ort ortsteil parish park parkway paseo piazza pier pike pkwy plaats place plane plantation platz plaza
  plz poblacion población point polygon pond port postal postcode postleitzahl praça precinct premises province
  provincia provincie quartier ranch rape rd region région ridge riding river road rua rue run schoolhouse sea sector
  shire site slough soke south spcs srid st stadt state str straat strasse straße strath stream street suburb suite
  terrace territory theater town trail travessa unit utm valley via viale vicinity village ville voie wapentake
  watershed weg west wgs wharf where wijk x y yard zip zone zoning
`;

/** When it was made, and whatever else tells one record from another. */
const OTHER = `
  abandoned abode abschnitt abstracter acceptance accepted accounting acknowledged acre acreage action actual added
  addendum addition addn adopted adoption advanced advertisement affected after against age aged agency agenda aisle
  all allowance alpha alphabetical also alteration altered alternate alternative amount annee année annex annual ano
  año any anything anywhere appraised approved arable architectural architecture archive around art article ascending
  assessed assessment association attachment attested attic au auction author authority availability award bailiff
  baptised baptism baptized bargain barn basement basic bath bathroom bedroom before begin beginning between bid
  biennium bill bis bleed board both bounty box bridge brief built bundle bureau burial buried bus buscar busqueda
  búsqueda called caption carrier carry category cd cemetery century cerca cert certificate certified cfs chain
  chronological church circa civil clase class classification classified clerk closed closing codex color colour
  column commenced comment commitment common compiled complaint computed concluded condition conservation
  consideration consortium construction consultant container content contributing copy cost council count court
  created creator crop crossing cubic cultivation current dam damages data date dated day death decade decal deck
  dedicator deel delivered department depth desc descending describe description desde designer developer development
  dia día died digital digitised digitized dimension direct discharge discipline discontinuance discontinued display
  disposition distance diversion division drafted dt dte due earliest edition effective either elevation end ending
  enrolled enslaved enslaver entered equal era estimated étude event everything exact exclude executed execution
  exempt exemption exhibit expired explore exterior favor favour feature fecha fee feet fewer file filed find fine
  finished fire fiscal fittings fixture flat flight flood flow flown folded folder foot former formerly found
  foundation fr fragile from frontage full fuzzy garage garden gas gathering gauge gazette general genre geographic
  gpm grade grand grant grantable granted grave greater grid gross group handwritten hanging hasta headline headwaters
  hearing hearth heath heating hectares height held heritage high historic historical hit hoa holder holdings
  hollinger home imaged improved inches inclusive index indexe inlet insert inside installer insured interior
  interment intersection interval issue issued item jahr jahrgang job journal jpeg judicial kadastrale keyword kin
  kind known laid land landmark landscape language latest layer lease least legal length less letter lettered level
  levy library licence license lienor lies limit line linen link living local lode logged look looking lookup loose
  low lying made main major maker market marriage married master match material max maximum media medium meeting mes
  metaphone meter metre microform mile mill millennium min mine mineral minimum mobile moderator modified modifier
  month monumented moor most motion mouth municipal museum named narrow naturaleza nature near nearby nearest nee
  neighbor neighbour net new newest newspaper nominal nomination nota notaire notar notario notarized notary note
  notice numbered objet occasion occupancy occupation occupied office official oil old oldest online open opened
  opening opinion orchard order ordinance orientation original outbuilding outcome outlet outside overlap overlapping
  oversize owned packet paper parent part partial pasture pdf pending per period permit pesquisa petitioned phase
  phonetic photo phrase physical piece planning pleading pole poll pool popular porch portfolio portrait posted
  prepared preview previous price primary print printed printer prior priority profile project property proved
  proximity published publisher purchase purpose q qualifier quality quantity quarterly query quick quire radiation
  radius rail rate real realignment reason received recherche rechercher record recorded recorder recto redemption
  refine registered registration registry regnal release relevance relief relocated remark rent rental report
  representative resided residence resolution restriction result return rev reverse revision ricerca right role rolled
  roods roof row ruling running rural sale satisfaction scan scanned school scope search sec seccion sección second
  secondaire secondary sectie section secured seq sequence series served serving set sfx shaft shed sheriff show side
  siding signed significance simple since situate situated size sketch sold solicitation something sort sound sounded
  soundex source span spec special specification spelled spelling spine spur sqft sqm square srch stack stage stamp
  start starting status stichwort stock stories string strip structure study subalterno subarea subclass subdistrict
  subfonds subgroup subject sublocality subseries subtype subway suchbegriff suche suchen suf supertype surplus sworn
  taking tax taxing tell term text than theme through thru thumb thumbnail tie tied tiff tile till tillage timber time
  timeshare tipo title to tombstone tome tone topic total tower trade transcription transfer transferred tray treaty
  trestle tributary trust try tunnel tutor typ typed unbound undated undeveloped unimproved unnamed until untitled up
  updated uploaded usage use utility vacancy vacant vacated value variance variant vegetation verso versus vía viaduct
  view vintage von vote vs wall war warranty waste water way week wharfinger when whole widened widening width
  wildcard within woodland word work worth writ year yearly yr zoek zoeken
`;

/** Words that say nothing by themselves. */
const FILLER = `
  a about above aid an and another are as at below blank by call can characters chars choose co code comma complete
  contain could criteria criterion da das dash dd de del der des details di die digits do does don du e each eg el
  empty enter entire et etc every ex example field fill filter following for format g here het hyphen id identifier ie
  if in include including info information input into is it its know l la las le leading leave les like los mandatory
  may mm more must n nbr need no not nr num number numero numéro número nummer o oder of on one only onto opt option
  optional or other ou our over pick please post pre provide rec req required s same see select separate separated
  short should slash space specify step sub such t that the then these this three trailing two type und under upon
  used using van want what with without your yy yyyy zeros
`;

/** What those who write pages put before a box's name. */
const PREFIXES =
  /\b(?:ctl\d+|ctrl|main|content|placeholder|cph|body|panel|form|frm|search|txt|tbx?|ddl|cbo|lst|sel|fld|input|val(?:ue)?)(?=[\W_\d]|\p{Lu}|$)/gu;

/**
 * Three endings are cut in turn: "properties" becomes "property", "taxes" "tax" and "deeds"
 * "deed". The last rule needs three letters before the final s, none of them an s, so "gas", "bus"
 * and "address" stay whole. The result needn't be a real word: "atlas" becomes "atla" and "series"
 * "sery". That does no harm because the lists and the labels both pass through here, so both sides
 * of a lookup are bent alike. A word compared with the tables without this step could miss its
 * entry.
 */
const singular = (word: string): string =>
  word
    .replace(/ies$/, "y")
    .replace(/(?<=x|ss|[cs]h)es$/, "")
    .replace(/(?<=[^s]{3})s$/, "");
/**
 * Each list starts and ends with a line break, so without the trim an empty piece would become an
 * entry of its own. A word written twice in one list counts once. Nothing is lower-cased here,
 * while `wordsOf` lower-cases labels and splits them at anything but letters: an entry with a
 * capital, a digit or a hyphen would never be found. This runs while the module loads, so
 * `singular` has to be defined above it.
 */
const table = (words: string): ReadonlySet<string> => new Set(words.trim().split(/\s+/).map(singular));

/**
 * The order of the keys is the order of precedence: `askedBy` takes the first table that has one
 * of the label's words. "Deed date" asks for a "record" because "deed" is found before "date" is
 * looked for among the others. The keys are also the answers that callers compare with, and they
 * weigh differently there: a "record" box can earn a form the trust "records", a "kept" one can't
 * do so alone. Moving a word from one list to another therefore changes how forms are judged, even
 * though the word stays known.
 */
const TABLES = {
  record: table(RECORD),
  kept: table(KEPT),
  person: table(PERSON),
  place: table(PLACE),
  other: table(OTHER),
};
/**
 * Kept out of `TABLES` so that a filler makes a label's word known but is never an answer itself.
 * A word standing both here and in a table counts as a filler for `askedBy` and `endsKnown`, which
 * drop fillers first; `namesRecord` and `asksPerson` look straight into their table and would
 * still find it.
 */
const FILLERS = table(FILLER);

/**
 * Follows the keys of `TABLES`, so a new list widens this type by itself, but the places that
 * compare with single answers have to be looked through by hand. Not being known isn't one of
 * these: it is the null beside them, which the judging of forms treats as a box in doubt.
 */
export type Asked = keyof typeof TABLES;

/** What a label asks for, when each of its words is known; null when one isn't, or none says anything. */
export function askedBy(label: string): Asked | null {
  // Words run together are taken apart here, so one word of the label may give several, in their
  // order: "granteename" gives "grantee" and "name". A word that `partsOf` can't explain leaves a
  // marker instead of vanishing, since dropping it silently would let the rest of the label answer
  // for it.
  const words = wordsOf(label).flatMap((word) => partsOf(word) ?? [""]);
  // One word that isn't known refuses the whole label, however plain the others are: "Deed
  // password" gives null although "deed" is a record's word. This has to come before fillers and
  // names are sorted out, because after that the unknown word would be just one more that matches
  // no table, and "deed" would decide.
  if (words.includes("")) return null;
  // Fillers go before the rule for "name" below, which looks at the word in front: in "Your name"
  // the word "name" thereby comes first and asks for a person, as it does standing alone. A label
  // of nothing but fillers, such as "Enter number", leaves an empty list here and ends as null,
  // and so does an empty label.
  const saying = words.filter((word) => !FILLERS.has(word));
  // "Street name" asks for no person's.
  const told = saying.filter((word, at) => word !== "name" || at === 0 || TABLES.person.has(saying[at - 1]!));
  // The tables are tried one after another, each against all the words, so it is the order of the
  // tables that decides and not that of the words: "City, grantor" and "Grantor city" both ask for
  // a "record". With "Grantor name", "name" has already been left out, as "grantor" isn't in the
  // person table, and "grantor" alone gives the answer.
  const says = Object.entries(TABLES).find(([, known]) => told.some((word) => known.has(word)));
  return says ? (says[0] as Asked) : null;
}

/** Whether a label names a record's own thing, whatever else it says. */
export const namesRecord = (label: string): boolean => wordsOf(label).some((word) => TABLES.record.has(word));

/** Whether a label's last word, which mostly says what is asked for, is known from searches. */
export function endsKnown(label: string): boolean {
  // Fillers at the end are skipped, so "Parcel number (required)" is judged by "parcel". The words
  // before the last one aren't looked at, known or not, which makes this a weaker sign than
  // `askedBy`: it may say yes where that one gives null.
  const last = wordsOf(label).findLast((word) => !FILLERS.has(word));
  // A label that is empty or has only fillers has no last word and counts as not known. The word
  // is looked up whole, without `partsOf`: "docnum" run together isn't known here, while `askedBy`
  // takes it apart into "doc" and "num".
  return last !== undefined && isKnown(last);
}

/** The same as `askedBy` of what those who wrote the page call a box. */
export const askedByName = (name: string): Asked | null =>
  askedBy(name.replace(/[_$\W]+/g, " ").replace(PREFIXES, " "));

/** Whether a label asks for somebody's name, which in an order is its owner's. */
export const asksPerson = (label: string): boolean =>
  wordsOf(label).some((word) => TABLES.person.has(word) || /^owner|^by$/.test(word));

/**
 * Capitals inside a word are split before the lower-casing, which would wipe them out:
 * "parcelNumber" gives "parcel" and "number". A run of capitals stays in one piece, so "APNNumber"
 * becomes "apnnumber" and is left to `partsOf`. Digits and signs only separate, and accented
 * letters stay in their words. Labels that end in a sign, like "Lot:", leave an empty piece
 * behind; if that weren't filtered out, `askedBy` would take it for an unknown word and refuse the
 * label. Callers hand over the label with its own capitals.
 */
const wordsOf = (label: string): string[] =>
  label
    .replace(/(\p{Ll})(?=\p{Lu})/gu, "$1 ")
    .toLowerCase()
    .split(/[^\p{L}]+/u)
    .filter(Boolean)
    .map(singular);

/**
 * Expects a word as `wordsOf` gives it, in lower case and passed through `singular`; a raw plural
 * may be missed. It tells only that a word stands in some list, fillers included, not in which.
 * Single letters outside the lists aren't known here; letting them pass is up to `partsOf`.
 */
const isKnown = (word: string): boolean => FILLERS.has(word) || Object.values(TABLES).some((known) => known.has(word));

/** Shorter ones stand in many a word: "reason" isn't "re", "as" and "on". */
const LEAST_PART = 3;

/** A word, or those that it is run together from; null when one of them isn't known. */
function partsOf(word: string): string[] | null {
  // A word that stands in a list is never taken apart, so "landlord" stays a person and doesn't
  // become "land" and "lord". A single letter passes even when no list has it, as one is left over
  // from things like "Lot J"; it matches no table then and leaves the answer to the other words.
  if (isKnown(word) || word.length === 1) return [word];
  // Tries the longest beginning first and leaves at least `LEAST_PART` letters on either side, so
  // a word of fewer than six letters is never split. For "docnum" the only cut is at 3. For
  // "landlordname" the cuts run from 9 down, and at 8 it finds "landlord" and "name" before "land"
  // could be tried.
  for (let at = word.length - LEAST_PART; at >= LEAST_PART; at--) {
    // Plurals inside a word are understood too: "lotsblock", cut at 4, gives "lots", which is
    // looked up as "lot", and "block". Without this the beginning would have to be listed in its
    // plural, as `wordsOf` has trimmed only the end of the whole word.
    const [begin, rest] = [word.slice(0, at), word.slice(at)].map(singular) as [string, string];
    // The rest may itself be several words: "deedbookpage" is cut at 4 into "deed" and "bookpage",
    // which the inner call cuts into "book" and "page". The rest is looked at only when the
    // beginning is known, and a rest that can't be explained sends the loop on to a shorter
    // beginning. Each call gets a shorter word, so this comes to an end.
    const more = isKnown(begin) && partsOf(rest);
    // The first split that works is taken, with its parts in the order they were written.
    // `askedBy` needs that order, because it judges "name" by the part right before it.
    if (more) return [begin, ...more];
  }
  return null;
}

/**
 * The words are pieces of a pattern, put in as they are: a sign with a meaning in patterns has to
 * be escaped, with its backslash doubled. The match may lie anywhere in a text but not inside a
 * longer word, so "go" is found in "Go »" and not in "Category". The borders are spelled out with
 * `\p{L}` because `\b` takes letters like "ø" for the end of a word. There is no "g" flag: these
 * patterns are shared constants, and with it `test` would go on from where the last match ended.
 */
const said = (...words: string[]): RegExp => new RegExp(`(?<!\\p{L})(?:${words.join("|")})(?!\\p{L})`, "iu");

/** Buttons that search. */
export const SEARCHES = said(
  "search\\w*|find|[ie]nquir[ey]|look(?:\\s?up)?|query|explore|retrieve|browse|filter|locate|run(?: (?:search|query|report))?",
  "buscar|consultar|recherche[rz]?|chercher|trouver|suchen?|finden|cerca|ricerca|trova|pesquisar|procurar|consulta|zoeken?|szukaj|s[øö]g|hae",
);

/**
 * A string and not a pattern, because it is used twice: `SHOWS` wants one of these after a verb,
 * while `SAYS_RECORDS` takes one standing alone. A word added here thus widens both what buttons
 * and what headings may say. "View all deeds" fits `SHOWS`, "Deeds" fits only `SAYS_RECORDS`, and
 * "View all the deeds" doesn't fit `SHOWS`, which allows one word between. Its alternatives have
 * no group of their own, so whatever builds them into a longer pattern must put one around them.
 */
const THINGS =
  "records?|archiv\\w+|aerials?|atlas(?:es)?|lands?|descriptions?|results?|director(?:y|ies)|documents?|deeds?|index|propert(?:y|ies)|parcels?|plans?|plats?|maps?|cases?|dockets?|images?|names?|list(?:ings?)?|matches|patents|surveys|instruments?|cards?";

/** Buttons that show records, by what is asked or to whom may see them. */
export const SHOWS = said(
  "display|fetch|plot",
  `(?:view|show|display|get|see|open|list|fetch|pull|check)(?: (?:the|all|matching))? (?:${THINGS})`,
);

/** Buttons that may search, or do anything else. */
export const MAY_SEARCH = said(
  "go|jump|ask|zoom|list|load|execute|submit|continue|next|enter|ok|okay|apply|view|show|display|get|open|begin|start|proceed|done|update|refresh",
  "soumettre|afficher|anzeigen|visualizza|mostrar|ver|toon|aceptar|enviar|ir|continuar|siguiente|weiter|senden|absenden|los|valider|envoyer|continuer|suivant|invia|avanti|vai|ok[ée]?",
);

/** Headings that name records. */
export const SAYS_RECORDS = said(
  THINGS,
  "grants?|claims?|permits?|histor\\w+|heritage|inventor(?:y|ies)|charts?|assess\\w+|registry|recorder|probate|estates|survey\\w+|cadast\\w+|notices|photographs?",
);

/** Headings, titles and forms that say what their button doesn't. */
export const SAYS_SEARCH =
  /search|srch|criteria|find(?!ing)|look.?up|inquiry|enquiry|query|\bindex\b|browse|catalog|buscar|b[úu]squeda|consulta|recherche|suche|ricerca|pesquisa|zoek/i;

/** Labels that only a search has. */
export const ASKS_SEARCH = said(
  "search\\w*|key ?words?|(?:all|any) fields?|contain\\w*|(?:begin|start)s? with|looking for|sounds like|wildcard",
);

/** Buttons in the middle of a form that only help to fill it in. */
export const HELPS = said(
  "clear|reset|cancel|show password|hide|help|close|today|calendar|pick|select|choose|add|remove|more|less|advanced|options?|expand|collapse|back|print|toggle|info|what's this|today|any|limpiar|borrar|effacer|zur[üu]cksetzen",
);
